/*
 * Checks what the home tab's entry and the popup make of raw campaign replies, with the real
 * reading of terms in between. Cases are variations of one active campaign. Texts are expected in
 * Chinese until the last test switches the locale; nothing switches it back, so tests that need
 * Chinese must come before it.
 */
import { expect, test } from 'vitest'
import { applyAppLocale } from '@/locale'
import { buildCampaignEntry, buildCampaignInvitation } from './campaignEntry'

const campaign = {
  code: 'first',
  status: 'active',
  name: '首跑',
  copy: { popup_title: '领 20U', popup_title_en: '' },
}
const me = { can_enroll: true }

test.each([
  [{ campaign: { ...campaign, status: 'budget_exhausted' }, me }],
  [{ campaign: { ...campaign, enabled: false }, me }],
  [{ campaign, pool: { exhausted: true }, me }],
  [null],
])('the campaign of %j is not offered', (reply) => {
  expect([buildCampaignEntry(reply), buildCampaignInvitation(reply)]).toEqual([null, null])
})

// The user's own stage1_days of 4 wins over the rule's 7, and a missing streak counts as 0, hence
// 0/4. A payout date takes precedence over the day count.
test.each([
  [{ can_enroll: true }, '可参与'],
  [{}, ''],
  [{ enrolled: true, stage1_at: '2025-01-01' }, '待发放'],
  [{ enrolled: true, status: 'pool_blocked' }, ''],
  [{ enrolled: true, streak_days: 2 }, '第 2/7 天'],
  [{ enrolled: true, stage1_days: 4 }, '第 0/4 天'],
])('the badge of a user with %j is "%s"', (standing, badge) => {
  const reply = { campaign: { ...campaign, rule: { stage1_days: 7 } }, me: standing }
  expect(buildCampaignEntry(reply)).toEqual({ code: 'first', title: '领 20U', badge })
  expect(buildCampaignEntry(reply, true)?.badge).toBe('')
  expect(buildCampaignInvitation(reply) !== null).toBe('can_enroll' in standing)
})

// The bonus is added to the second stage only: 10 + 5 = 15. A fee of 0 must not be taken for a
// missing one, which would become 3 and bring back the condition.
test.each([
  [
    { stage1_amount: '10.00', stage1_fee: '4.5', stage2_amount: 10, stage2_bonus_amount: 5 },
    ['10', '15'],
    '阶段一还需累计交易手续费达到 4.5 USDT。',
  ],
  [{ stage1_fee: 0, stage2_bonus_enabled: false, stage2_bonus_amount: 5 }, ['10', '10'], ''],
])('what the rule %j promises, and on what condition', (rule, amounts, condition) => {
  const invitation = buildCampaignInvitation({ campaign: { ...campaign, rule }, me })
  expect(invitation?.stages.map((stage) => stage.amount)).toEqual(amounts)
  expect(invitation?.condition).toBe(condition)
})

test('an English reader gets the Chinese title where there is no other', async () => {
  await applyAppLocale('en')
  expect(buildCampaignEntry({ campaign, me })).toMatchObject({ title: '领 20U', badge: 'Eligible' })
})
