/** A tag begins with a letter: "BTC < 60000" has none. */
const TAG = /<\/?[a-z][a-z0-9]*(?:\s[^<>]*)?\/?>/gi

/** What support writes comes with simple markup, of which only the lines stay. */
export const supportPlainText = (value: unknown) =>
  String(value ?? '')
    .replace(/<br\s*\/?>|<\/p\s*>/gi, '\n')
    .replace(TAG, '')
    .replace(/\n{3,}/g, '\n\n')
    .trim()
