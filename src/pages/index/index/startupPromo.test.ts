/*
 * Checks how the service's loosely shaped popup rows become greeting pages, and how a dismissal is
 * remembered. The parsing cases call the reader directly, while the two fetching cases replace the
 * strategy API with spies and look only at the resulting cards or kinds. The last case runs on a
 * fake clock, because a dismissal without a key is tied to the date.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { NetworkError } from '@/api/failure'
import { strategyApi } from '@/api/strategy'
import {
  dismissForToday,
  fetchStartupPromo,
  isStartupPromoDismissed,
  profitName,
  readPromoItem,
} from './startupPromo'

const read = (row: object) => readPromoItem(row, 0)

// The first percentage wins and loses its space, so "+4.5 %" becomes "+4.5%", and the USDT amount
// is never matched. A stat with a percentage goes before the subtitle, and its stated tone before
// the sign: "3 %" stays down. Without a stated tone the sign decides, as for "-1%".
test.each([
  [{ subtitle: '趋势突破·近24小时 +4.5 % 盈利 +1,234.56 usdt' }, { value: '+4.5%', tone: 'up' }],
  [{ subtitle: '亏损 -0.2 BTC' }, { value: '--', tone: undefined }],
  [
    { subtitle: '+9%', stats: [null, { value: '3 %', tone: 'down' }] },
    { value: '3%', tone: 'down' },
  ],
  [{ stats: [{ value: '+76.70 USDT', tone: 'up' }, { value: '-1%' }] }, { value: '-1%', tone: 'down' }],
])('%j names a return, but no amount', (row, gain) => expect(read(row).gain).toEqual(gain))

test('what tempts a user names the risk of its strategy, as far as it can be read', async () => {
  const items = [{ cta_strategy_id: 7 }, { cta_strategy_id: 8 }, { jump_type: 3 }]
  // Strategy 7 can be read, 8 fails and the third page names none. The last two must still appear,
  // only without a card, so one failed lookup can't reject the whole greeting.
  vi.spyOn(strategyApi, 'getPopups').mockResolvedValue({ data: { show: true, items } })
  vi.spyOn(strategyApi, 'getDetail').mockImplementation((id) =>
    id === '7'
      ? Promise.resolve({ data: { id: 7, leverage: 20, risk_level: 'high' } })
      : Promise.reject(new NetworkError('no answer')),
  )
  const cards = (await fetchStartupPromo({ strategies: true })).items.map(({ card }) => card)
  expect(cards).toMatchObject([{ leverage: '20x', riskLevel: 'high' }, undefined, undefined])
})

test('who trades elsewhere is shown no strategy', async () => {
  // Type 1 has no entry among the kinds and falls back to a profit page, so it is dropped together
  // with the pick, type 4.
  const items = [{ jump_type: 1, cta_strategy_id: 7 }, { jump_type: 2 }, { jump_type: 3 }, { jump_type: 4 }]
  vi.spyOn(strategyApi, 'getPopups').mockResolvedValue({ data: { show: true, items } })
  const kinds = (await fetchStartupPromo({ strategies: false })).items.map(({ kind }) => kind)
  expect(kinds).toEqual(['briefing', 'guide'])
})

// A type sent as text still counts as a number, a missing briefing is taken from the subtitle, and
// a blank picture field gives way to the next one that is filled.
test.each([
  [
    { jump_type: '2', subtitle: '概要' },
    { kind: 'briefing', briefing: '概要' },
  ],
  [{ jump_type: 3 }, { kind: 'guide' }],
  [
    { jump_type: 9, coverUrl: ' ', poster: 'https://h.test/a.png' },
    { kind: 'profit', image: 'https://h.test/a.png' },
  ],
])('%j is read as %j', (row, item) => expect(read(row)).toMatchObject(item))

test('a profit page without a name takes it from its subtitle', () => {
  // The name ends at "·近", not at the first dot, so a name that itself contains "·" stays whole.
  expect(profitName(read({ subtitle: '趋势突破·稳健·近24小时 +4%' }))).toBe('趋势突破·稳健')
  expect(profitName(read({}))).toBe('--')
})

afterEach(() => vi.useRealTimers())

test('a dismissal lasts for a day in Shanghai, or as long as the service keeps its key', () => {
  // Later than any real time, from which the app's clock doesn't go back.
  vi.useFakeTimers({ now: Date.parse('2099-12-31T16:30Z') })
  // 16:30 UTC is already 00:30 on 1 January 2100 in Shanghai, and that date is what gets stored.
  dismissForToday()
  expect([isStartupPromoDismissed(), isStartupPromoDismissed('spring')]).toEqual([true, false])
  // Midnight in Shanghai, the first moment of 2 January, so the stored date no longer matches.
  vi.setSystemTime(Date.parse('2100-01-01T16:00Z'))
  expect(isStartupPromoDismissed()).toBe(false)
  // The key is trimmed and overwrites the date, since both share one storage entry.
  dismissForToday(' spring ')
  expect([isStartupPromoDismissed(), isStartupPromoDismissed('spring')]).toEqual([false, true])
})
