/** A tag begins with a letter, so "BTC < 60000" contains none. */
const TAG = /<\/?[a-z][a-z0-9]*(?:\s[^<>]*)?\/?>/gi

/** Support writes with simple markup. Only its lines are kept. */
export const supportPlainText = (value: unknown) =>
  String(value ?? '')
    .replace(/<br\s*\/?>|<\/p\s*>/gi, '\n')
    .replace(TAG, '')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
