/** WEEX uses numbers for some contracts. */
export const SYMBOL_CODE_LABELS: Record<string, string> = {
  10000001: 'BTC/USDT',
  10000002: 'ETH/USDT',
  10000006: 'SOL/USDT',
  10000012: 'XRP/USDT',
  10000014: 'DOGE/USDT',
}

const QUOTES = 'USDT|USDC|USD|BTC|ETH'
/** BTC_USDT, then cmt_btcusdt, BTCUSDT_UMCBL and BTCUSDT. */
const PAIRS = [`([^_]+)_(${QUOTES})`, `([^_]+?)(${QUOTES})`].map(
  (pair) => new RegExp(`(?:^|_)${pair}(?:_|$)`),
)

/**
 * The pair for an exchange's product code: cmt_adausdt is "ADA/USDT". If there is no code, or an unknown number, the
 * fallback counts, which is the strategy's own symbol.
 */
export function formatStrategySymbol(code: string, fallback = ''): string {
  const text = code.trim().toUpperCase()
  const label = SYMBOL_CODE_LABELS[text]
  if (label || text.includes('/')) return label ?? text
  if (/^\d*$/.test(text)) return fallback.trim() ? formatStrategySymbol(fallback) : text || '--'
  for (const pair of PAIRS) {
    const [, base, quote] = pair.exec(text) ?? []
    if (base) return `${base}/${quote}`
  }
  return text.replace(/^[A-Z]+_/, '').replace(/_[A-Z\d]+$/, '')
}
