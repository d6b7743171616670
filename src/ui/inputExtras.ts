/** What a field passes on to its input. These are only types, so that the values arrive there as attributes. */
export interface InputExtras {
  autocapitalize?: string
  autocomplete?: string
  enterkeyhint?: 'enter' | 'done' | 'go' | 'next' | 'previous' | 'search' | 'send'
  inputmode?: 'text' | 'decimal' | 'numeric' | 'tel' | 'email'
  maxlength?: number | string
  spellcheck?: boolean | 'true' | 'false'
  /** For a field that a tap fills in, for example through a picker. */
  readonly?: boolean
  onClick?: (event: MouseEvent) => void
  onKeydown?: (event: KeyboardEvent) => void
  onKeyup?: (event: KeyboardEvent) => void
}
