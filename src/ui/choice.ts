/** One of several things to choose from; the label may be a text key. */
export interface Choice<Value extends string | number = string | number> {
  value: Value
  label: string
  /** A number beside the label, such as a count of unread messages. */
  badge?: number
}
