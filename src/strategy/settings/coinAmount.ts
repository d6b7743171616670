import type { OrderSize } from './orderSize'

/*
 * An amount in coins or contracts belongs to its coin: 0.5 ETH are 170 USDT of margin, 0.5 BTC are 4,000. So the two
 * change together.
 */

interface CoinForm {
  symbol: string
  order: OrderSize
  /** The price range of a grid is that of its coin too. */
  upperPrice?: string
  lowerPrice?: string
}

export const countsCoins = ({ mode }: OrderSize) => mode === 'base' || mode === 'contracts'

/** Another coin, from the list: what was counted in the last one is for the user to say again. */
export function chooseCoin(form: CoinForm, symbol: string): void {
  if (symbol === form.symbol) return
  form.symbol = symbol
  if (countsCoins(form.order)) form.order = { ...form.order, amount: '', percent: '' }
  if (form.upperPrice) form.upperPrice = ''
  if (form.lowerPrice) form.lowerPrice = ''
}

/** These fields of the forms, and with a coin or an amount the other one, where they belong together. */
export function withCoin<Form extends CoinForm>(names: readonly (keyof Form)[], forms: readonly Form[]) {
  const isOne = names.includes('symbol') || names.includes('order')
  const both: (keyof Form)[] =
    isOne && forms.some(({ order }) => countsCoins(order)) ? ['symbol', 'order'] : []
  return [...new Set([...names, ...both])]
}
