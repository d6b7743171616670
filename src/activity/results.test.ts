/*
 * Checks how the service's replies to joining and claiming are turned into rows, applications and
 * texts for the result popups. The tables mix flags, counts, ids and messages that disagree or are
 * absent, to pin down which one wins.
 */
import { expect, test } from 'vitest'
import { batchApplyValidityText, buildApplyResultRows, readApplyResult } from './applyResult'
import { buildRewardClaimRow, readClaimReply } from './reward'

const records = new Map([
  ['7', { title: '手续费减免', desc: '限时', image: '/7.png' }],
  ['8', { title: '邀请好友', desc: '', image: '' }],
])

// The first item takes "7" from its place and merges with the second, which names it. The third
// has no usable id and takes "8". The last one stands at a place beyond the two requested ids, so
// it is dropped.
test('each activity has one row; a result without an id belongs to the activity at its place', () => {
  const items = [
    { applied: true },
    { activity_id: 7, applied: true },
    { activityId: 'null', rejected: 'true', reject_reason: '名额已满' },
    { activity_id: 9, title: '沙龙', error: '稍后再试' },
    { applied: true },
  ]
  const rows = buildApplyResultRows(items, { records, requested: ['7', '8'] })
  expect(rows.map((row) => [row.activityId, row.title, row.status, batchApplyValidityText(row)])).toEqual([
    ['7', '手续费减免', 'applied', '报名成功：抵扣资格已锁定'],
    ['8', '邀请好友', 'rejected', '报名失败：名额已满'],
    ['9', '沙龙', 'failed', '报名失败：稍后再试'],
  ])
  // Without the requested ids a place means nothing, so only items that name their activity
  // remain.
  expect(buildApplyResultRows(items, { records }).map((row) => row.activityId)).toEqual(['7', '9'])
})

test('an activity joined before is left out when only new ones are listed', () => {
  const items = [{ activity_id: 8, already_applied: true }]
  expect(buildApplyResultRows(items, { records }).map(batchApplyValidityText)).toEqual([
    '报名成功：已在活动名单中',
  ])
  expect(buildApplyResultRows(items, { records, newOnly: true })).toEqual([])
})

// An error without any flag counts as a rejection here. With neither a flag nor an error, or
// without an id, there is no application to note.
test.each([
  [
    { activity_id: 7, success: 1 },
    { isApplied: true, applyStatus: 'applied', applyRejectReason: '' },
  ],
  [
    { activity_id: 7, error: ' 已满 ' },
    { isApplied: false, applyStatus: 'rejected', applyRejectReason: '已满' },
  ],
  [{ activity_id: 7 }, undefined],
  [{ applied: true }, undefined],
])('the result %j makes the user %j', (item, application) =>
  expect(readApplyResult(item)?.application).toEqual(application),
)

// An amount of 0 reads as no amount, and the unit goes with it. An unknown kind of bonus keeps its
// own name as the label.
test.each([
  [
    { claimed: true, reward_claim: { bonus_type: 'fee_coupon', bonus_amount: '5' } },
    ['抵扣金', '5', 'USDT', '用于抵扣交易手续费。', '有效期：领取后 30 天内有效'],
  ],
  [
    { received: 1, bonusName: '新手体验金', bonus_amount: 0 },
    ['赠金', '', '', '用于合约交易，可抵扣仓位亏损。', '有效期：领取后 7 天内有效'],
  ],
  [
    { claimed: true, bonus_name: '头像框', desc: '限量' },
    ['头像框', '', '', '限量', '有效期：领取后 7 天内有效'],
  ],
  [{ error: '未达标' }, ['奖励', '', '', '用于合约交易，可抵扣仓位亏损。', '未达标']],
  [{}, ['奖励', '', '', '用于合约交易，可抵扣仓位亏损。', '奖励领取失败']],
])('the reward %j reads %j', (item, texts) => {
  const row = buildRewardClaimRow(item)
  expect([row.rewardLabel, row.amount, row.amountUnit, row.description, row.validityText]).toEqual(texts)
})

// A stated count of 0 outweighs both the flag and the claimed item. Words like "ok" are no
// reasons, and a reason inside an item comes before the outer `msg`.
test.each([
  [{ data: { success_count: 2 } }, { succeeded: true, count: 2 }],
  [{ data: { items: [{ claimed: true }, { error: 'x' }] } }, { succeeded: true, count: 1 }],
  [{ data: { received: 'true' } }, { succeeded: true, count: 0 }],
  [
    { data: { received: 'true', success_count: 0, items: [{ claimed: true }] } },
    { succeeded: false, count: 0 },
  ],
  [
    { msg: 'ok', data: { items: [{ message: 'success' }] } },
    { succeeded: false, reason: '' },
  ],
  [
    { msg: '活动已结束', data: { message: 'ok' } },
    { succeeded: false, reason: '活动已结束' },
  ],
  [
    { msg: '?', data: { items: [{}, { reject_reason: '未达标' }] } },
    { succeeded: false, reason: '未达标' },
  ],
])('the claim %j gives %j', (reply, claim) => expect(readClaimReply(reply)).toMatchObject(claim))
