import { $tr } from '@/locale'
import { formatStrategySymbol, SYMBOL_CODE_LABELS } from '@/strategy/trades/strategySymbol'
import { formatQuantity, formatSignedMoneyText } from '@/ui/format'

/** If two codes begin alike, the longer one comes first. */
const ORDER_ERROR_TEXTS = {
  ORDER_MARGIN_AVAILABLE_AMOUNT_NOT_ENOUGH: 'strategy_log_error_margin',
  ORDER_REDUCE_ONLY_FAILED: 'strategy_log_error_no_position',
  ORDER_REDUCE_ONLY: 'strategy_log_error_reduce_only',
  ORDER_QTY_LESS_THAN_MIN: 'strategy_log_error_min_size',
  ORDER_PRICE_DEVIATE: 'strategy_log_error_price',
  ORDER_NOT_EXIST: 'strategy_log_error_no_order',
  INSUFFICIENT_BALANCE: 'strategy_log_error_balance',
  SYSTEM_BUSY: 'strategy_log_error_busy',
}

const CLOSE_REASON_TEXTS = new Map([
  ['reduce_only_reconciled', 'strategy_log_close_reconciled'],
  ['signal', 'strategy_log_close_signal'],
  ['tp', 'strategy_log_close_tp'],
  ['sl', 'strategy_log_close_sl'],
  ['take_profit', 'strategy_log_close_tp'],
  ['stop_loss', 'strategy_log_close_sl'],
  ['liquidation', 'strategy_log_close_liquidation'],
  ['reverse', 'strategy_log_close_reverse'],
  ['manual', 'strategy_log_close_manual'],
  ['token_expired', 'strategy_log_close_expired'],
])

/** The engine logs whole stack traces. Nobody reads that far, and the phone shouldn't have to process them. */
const LONGEST = 400

/**
 * Translates a line of the trading engine's log, such as "平仓 SHORT 10000002 pnl=-12.3456789, reason=tp:partial", into
 * a trader's words. The engine's own sentences stay as they are.
 */
export function humanizeStrategyLogMessage(message: string): string {
  let text = (message.length > LONGEST ? `${message.slice(0, LONGEST)}…` : message)
    .replace(/,?\s*\b(orderId|pnl|reason)=None\b/gi, '')
    .replace(/orderId=([^\s,，]+)/gi, (_, id: string) => $tr('strategy_log_order_id', { id }))
    // Python writes small numbers as -5e-05.
    .replace(/pnl=([+-]?\d+(?:\.\d+)?(?:e[+-]?\d+)?)(%?)/gi, (_, amount: string, percent: string) =>
      $tr('strategy_log_pnl', { pnl: formatSignedMoneyText(amount) + (percent || ' USDT') }),
    )
    // "tp:partial" closes a part, for the same reason.
    .replace(/reason=([^\s,，:]+)[^\s,，]*/gi, (_, reason: string) => {
      const label = CLOSE_REASON_TEXTS.get(reason)
      return $tr('strategy_log_reason', { reason: label ? $tr(label) : reason })
    })
    .replace(/order_failed:?/gi, () => $tr('strategy_log_order_failed'))
    .replace(/\s*[(（]?\s*code=\w+\s*[)）]?/g, '')

  for (const [code, label] of Object.entries(ORDER_ERROR_TEXTS))
    text = text.replaceAll(code, () => $tr(label))
  for (const [code, pair] of Object.entries(SYMBOL_CODE_LABELS)) text = text.replaceAll(code, pair)

  return (
    text
      .replace(/cmt_[a-z\d]+|\b[A-Z\d]+_(USDT|USDC|USD|BTC|ETH)\b/g, (code) => formatStrategySymbol(code))
      // Unknown codes mean nothing to a trader.
      .replace(/\b[A-Z][A-Z\d]*(_[A-Z\d]+)+\b/g, '')
      .replace(/\bLONG\b/g, () => $tr('strategy_log_long'))
      .replace(/\bSHORT\b/g, () => $tr('strategy_log_short'))
      .replace(/-?\d+\.\d{8,}/g, formatQuantity)
      // Punctuation that the removed words have left behind.
      .replace(/\s{2,}/g, ' ')
      .replace(/[(（]\s*[)）]/g, '')
      .replace(/\s+(?=[，。）)])/g, '')
      .replace(/[\s:：,，、]+$/, '')
      .trim()
  )
}
