/*
 * Fills the favourites of a user and checks what the cards say, and that details are read once and
 * just for cards in sight. One strategy fails at first, to show the card without a known risk.
 */
import { expect, test } from './fixtures'
import { onOtherPhone } from './otherPhone'

test.use({ expectedErrors: [/503/] })

const FAVOURITES = '/pages/mine/favorites'

test('a favourite says whose it is, its risk and its leverage; only those in sight are read, and once', async ({
  page,
  signIn,
  scenario,
}) => {
  await signIn()
  await page.goto('/')
  for (const id of [2002, 2003, 2004, 2005, 2006, 2007, 2009, 2010, 3003]) {
    await onOtherPhone(page, 'POST', `v1/strategies/${id}/favorite`, {})
  }
  const cards = page.locator('.page:not([inert])').getByRole('article')
  await scenario({ service: 'failing', paths: '/api/v1/strategies/3003' })
  await page.goto(FAVOURITES)
  await expect(cards.first()).toContainText('风险未知')
  await scenario({ service: 'up' })

  const read: string[] = []
  // Requests for anything but a single strategy add an empty string, which the filter below drops.
  page.on('request', (request) => read.push(/\/strategies\/(\d+)$/.exec(request.url())?.[1] ?? ''))
  await page.goto(FAVOURITES)
  const shared = cards.filter({ hasText: '老王三板斧' })
  for (const word of ['20x', '社区策略', '高风险', '90天累计收益率', '3x 杠杆回测'])
    await expect(shared).toContainText(word)
  // Nine were added above, and the demo user has three from the start.
  await expect(cards).toHaveCount(12)
  const last = cards.last()
  await expect(last).not.toContainText('低风险')
  await last.scrollIntoViewIfNeeded()
  await expect(last).toContainText('低风险')
  await expect(last).not.toContainText('社区策略')
  await shared.scrollIntoViewIfNeeded()
  await page.waitForLoadState('networkidle')
  const ids = read.filter(Boolean)
  // A set drops repeats, so equal lengths mean that no strategy was read twice.
  expect(ids).toHaveLength(new Set(ids).size)
})
