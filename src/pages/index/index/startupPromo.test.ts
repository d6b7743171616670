import { afterEach, expect, test, vi } from 'vitest'
import { dismissForToday, isStartupPromoDismissed, profitName, readPromoItem } from './startupPromo'

const read = (row: object) => readPromoItem(row, 0)
const unknown = { value: '--', unit: '', tone: 'neutral' }

test.each([
  [
    { subtitle: '趋势突破·近24小时 +4.5 % 盈利 +1,234.56  usdt' },
    [
      { value: '+4.5%', unit: '', tone: 'up' },
      { value: '+1,234.56', unit: 'USDT', tone: 'up' },
    ],
  ],
  [{ subtitle: '亏损 -0.2 BTC' }, [{ value: '-0.2', unit: 'BTC', tone: 'down' }, unknown]],
  [
    { subtitle: '+9%', stats: [null, { value: '3%', tone: 'down' }] },
    [{ value: '3%', unit: '', tone: 'down' }, unknown],
  ],
])('the figures of %j', (row, stats) => expect(read(row).stats).toEqual(stats))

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
  expect(profitName(read({ subtitle: '趋势突破·稳健·近24小时 +4%' }))).toBe('趋势突破·稳健')
  expect(profitName(read({}))).toBe('--')
})

afterEach(() => vi.useRealTimers())

test('a dismissal lasts for a day in Shanghai, or as long as the service keeps its key', () => {
  vi.useFakeTimers({ now: Date.parse('2024-12-31T16:30Z') })
  dismissForToday()
  expect([isStartupPromoDismissed(), isStartupPromoDismissed('spring')]).toEqual([true, false])
  vi.setSystemTime(Date.parse('2025-01-01T16:00Z'))
  expect(isStartupPromoDismissed()).toBe(false)
  dismissForToday(' spring ')
  expect([isStartupPromoDismissed(), isStartupPromoDismissed('spring')]).toEqual([false, true])
})
