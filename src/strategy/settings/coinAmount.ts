import type { OrderSize } from './orderSize'

/*
 * An amount in coins or contracts only makes sense with its coin: 0.5 ETH need 170 USDT of margin, 0.5 BTC need 4,000.
 * So the two change together.
 */

interface CoinForm {
  symbol: string
  order: OrderSize
  /** The price range of a grid depends on its coin too. */
  upperPrice?: string
  lowerPrice?: string
}

export const countsCoins = ({ mode }: OrderSize) => mode === 'base' || mode === 'contracts'

/** The user chooses another coin, and has to enter again what was counted in the previous one. */
export function chooseCoin(form: CoinForm, symbol: string): void {
  if (symbol === form.symbol) return
  form.symbol = symbol
  if (countsCoins(form.order)) form.order = { ...form.order, amount: '', percent: '' }
  if (form.upperPrice) form.upperPrice = ''
  if (form.lowerPrice) form.lowerPrice = ''
}

/** Adds the coin to a change of the amount, and the amount to a change of the coin, if the two belong together. */
export function withCoin<Form extends CoinForm>(names: readonly (keyof Form)[], forms: readonly Form[]) {
  const isOne = names.includes('symbol') || names.includes('order')
  const both: (keyof Form)[] =
    isOne && forms.some(({ order }) => countsCoins(order)) ? ['symbol', 'order'] : []
  return [...new Set([...names, ...both])]
}
