/** What a field hands on to its input: said in types only, so that it arrives there as attributes. */
export interface InputExtras {
  autocapitalize?: string
  autocomplete?: string
  enterkeyhint?: 'enter' | 'done' | 'go' | 'next' | 'previous' | 'search' | 'send'
  inputmode?: 'text' | 'decimal' | 'numeric' | 'tel' | 'email'
  maxlength?: number | string
  spellcheck?: boolean | 'true' | 'false'
  /** For a field that a tap fills in, such as by a picker. */
  readonly?: boolean
  onClick?: (event: MouseEvent) => void
  onKeydown?: (event: KeyboardEvent) => void
  onKeyup?: (event: KeyboardEvent) => void
}
