import { readFlag, readJson } from '@/api/fields'
import { $tr } from '@/locale'

/**
 * An answer that a strategy form offers. The form holds its text, in the language in which it was chosen;
 * the service has a word for it. Any of the word lists names it: all words of one list must be there.
 */
export interface Choice {
  wire: string
  text: string
  words: string[][]
}

export const DIRECTIONS: Choice[] = [
  {
    wire: 'both',
    text: 'api_adapters_api_text33',
    words: [['both'], ['双'], ['long', 'short'], ['多', '空']],
  },
  { wire: 'long', text: 'api_adapters_api_text34', words: [['long'], ['多']] },
  { wire: 'short', text: 'api_adapters_api_text35', words: [['short'], ['空']] },
]

/** In the order of the picker. */
export const TRADE_MODES: Choice[] = [
  tradeMode('cross_separated', ['cross', 'separated'], ['全仓', '分仓']),
  tradeMode('isolated_separated', ['isolated', 'separated'], ['逐仓', '分仓']),
  tradeMode('cross_combined', ['cross', 'combined'], ['全仓', '合仓']),
  tradeMode('isolated_combined', ['isolated', 'combined'], ['逐仓', '合仓']),
]

/** The picker offers them under longer English names than those of a strategy that was read. */
export const RUN_DAYS: (Choice & { option: string })[] = [
  {
    wire: '[1,2,3,4,5,6,7]',
    text: 'api_adapters_api_text38',
    option: 'strategy_index_pages_text141',
    words: [['全周'], ['all week'], ['full week']],
  },
  {
    wire: '[1,2,3,4,5]',
    text: 'api_adapters_api_text39',
    option: 'strategy_index_pages_text142',
    words: [['工作日'], ['scheduled', 'weekdays']],
  },
  {
    wire: '[1]',
    text: 'api_adapters_api_text40',
    option: 'strategy_index_pages_text140',
    words: [['周一'], ['星期一'], ['scheduled', 'mon']],
  },
]

function tradeMode(wire: string, ...words: string[][]): Choice {
  return { wire, text: `strategy_trade_mode_${wire}`, words }
}

/** The choice that a word of the service, or a text in either language, stands for. */
function findChoice(choices: Choice[], value: unknown): Choice | undefined {
  const text = String(value ?? '').toLowerCase()
  return choices.find(({ words }) => words.some((all) => all.every((word) => text.includes(word))))
}

const textOf = (choice: Choice | undefined) => choice && $tr(choice.text)

export const positionModeLabel = (value: unknown) => textOf(findChoice(DIRECTIONS, value))
export const tradeModeLabel = (value: unknown) => textOf(findChoice(TRADE_MODES, value))

export function yesNoLabel(value: unknown): string | undefined {
  const yes = readFlag(value)
  return yes === undefined ? undefined : $tr(yes ? 'api_adapters_api_text36' : 'api_adapters_api_text37')
}

/** Days that no choice covers, such as "[2,4]", stay as they are: the form carries them back unchanged. */
export function runDaysLabel(value: unknown): string | undefined {
  const days = readJson(value)
  if (!Array.isArray(days)) return textOf(findChoice(RUN_DAYS, value))
  const wire = JSON.stringify(days.map(Number).sort((a, b) => a - b))
  return textOf(RUN_DAYS.find((choice) => choice.wire === wire)) ?? JSON.stringify(days)
}

/** An unknown word goes to the service as it is. */
export function normalizePositionMode(value: unknown): string {
  const text = String(value ?? '')
    .trim()
    .toLowerCase()
  return text ? (findChoice(DIRECTIONS, text)?.wire ?? text) : 'both'
}

export const normalizeTradeMode = (value: unknown) =>
  findChoice(TRADE_MODES, value)?.wire ?? 'isolated_separated'

/** The service's list of days, as text. */
export function toRunDaysWire(value: unknown): string {
  if (Array.isArray(value)) return JSON.stringify(value)
  const text = String(value ?? '').trim()
  if (!text) return '[1]'
  return text.startsWith('[') ? text : (findChoice(RUN_DAYS, text)?.wire ?? text)
}
