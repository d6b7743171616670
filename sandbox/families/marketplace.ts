/*
 * Lets users publish their strategies, hand out access codes for them, and redeem the codes of
 * others. The usual path is to publish, create a code, have another user redeem it, which adds a
 * grant, and perhaps revoke that grant later. Codes and grants live in the `marketplace` state of
 * the world, and a grant points to its code by `codeId`. Calls of the owner go through
 * `ownStrategy`, while `redeem` looks the strategy up with `findTemplate`.
 */
import { randomBytes } from 'node:crypto'
import { notFound, Refusal, type Call } from '../call.ts'
import { textOf } from '../fields.ts'
import { nowSeconds } from '../market/coins.ts'
import { DAY } from '../market/series.ts'
import { limitOf } from '../paging.ts'
import { get, post, put } from '../router.ts'
import { sharedStrategies } from '../strategies/library.ts'
import { listed } from '../strategies/listed.ts'
import {
  ACCESS,
  SAMPLE_CODE,
  addGrant,
  findTemplate,
  hasGrant,
  listStrategy,
  marketplace,
  marketplaceOf,
  publishedStrategies,
  type AccessCode,
  type Grant,
} from '../strategies/marketplace.ts'
import { endRun, ownStrategies, ownStrategy, SHARED_SAMPLE_ID } from '../strategies/own.ts'
import { isoTime, libraryRow, publishedRow } from '../strategies/rows.ts'

function list(call: Call) {
  const keyword = call.query.get('keyword')?.trim().toLowerCase() ?? ''
  const rows = [
    ...listed(call, sharedStrategies).map((strategy) => libraryRow(call, strategy)),
    ...publishedStrategies(call).map((strategy) => publishedRow(call, strategy)),
  ]
  // Searches the name and symbol of the finished rows, so it matches the text that the caller
  // sees. An empty keyword matches all rows.
  const found = rows.filter((row) => `${row.name} ${row.symbol}`.toLowerCase().includes(keyword))
  return { items: found.slice(0, limitOf(call, 20, 100)), total: found.length }
}

function publish(call: Call, access: string) {
  const strategy = ownStrategy(call)
  if (!ACCESS.includes(access)) throw new Refusal(['请选择公开方式', 'Please choose who may use it'])
  listStrategy(call, strategy, access)
  const standing = marketplaceOf(call, strategy)
  // A strategy without a marketplace status is reported as 'published'.
  return { id: strategy.id, ...standing, status: standing.marketplace_status || 'published' }
}

const codesOf = (call: Call) => {
  const { id } = ownStrategy(call)
  return marketplace(call.world).codes.filter((code) => code.strategyId === id)
}

function codeRow(call: Call, code: AccessCode) {
  // Revoked grants stay in the list and still count, so revoking one doesn't free a place on the
  // code.
  const used = marketplace(call.world).grants.filter((grant) => grant.codeId === code.id).length
  return {
    id: code.id,
    code: code.code,
    prefix: code.code.slice(0, 5),
    status: code.revoked ? 'revoked' : code.expiresAt < nowSeconds() ? 'expired' : 'active',
    used_count: used,
    user_count: used,
    max_uses: code.maxUses,
    code_label: code.label,
    expires_at: isoTime(code.expiresAt),
  }
}

/** Only the answer to its creation has a new code as a whole. */
const listedRow = (call: Call, code: AccessCode) =>
  code.strategyId === SHARED_SAMPLE_ID ? codeRow(call, code) : { ...codeRow(call, code), code: undefined }

/**
 * Returns seconds. A missing value means 30 days; fractions, 0 and anything above 365 are refused.
 */
function daysOf(call: Call) {
  const days = Number(call.body.duration_days ?? 30)
  if (!Number.isInteger(days) || days < 1 || days > 365) {
    throw new Refusal(['有效期须为1-365天', 'It must be valid for 1 to 365 days'])
  }
  return days * DAY
}

function createCode(call: Call) {
  const { id } = ownStrategy(call)
  // 0, the default, means no limit: `redeem` checks the count only if `maxUses` isn't 0.
  const maxUses = Number(call.body.max_uses ?? 0)
  if (!Number.isInteger(maxUses) || maxUses < 0)
    throw new Refusal(['可用人数格式错误', 'Invalid number of users'])
  const state = marketplace(call.world)
  // Four random bytes give a code of eight hex digits. `daysOf` may still refuse while this object
  // is being built, which is before the code is stored.
  const made: AccessCode = {
    id: String((state.lastId += 1)),
    strategyId: id,
    code: randomBytes(4).toString('hex').toUpperCase(),
    label: textOf(call.body, 'code_label'),
    maxUses,
    expiresAt: nowSeconds() + daysOf(call),
    revoked: false,
  }
  state.codes.unshift(made)
  return codeRow(call, made)
}

/**
 * Searches only the codes of the strategy in the path, so the id of a code for another strategy
 * isn't found.
 */
function oneCode(call: Call): AccessCode {
  const found = codesOf(call).find((code) => code.id === call.params.codeId)
  if (!found) throw notFound(['访问码不存在', 'There is no such code'])
  return found
}

const grantRow = (call: Call, grant: Grant) => ({
  id: grant.id,
  user_id: grant.userId,
  nickname: call.say(grant.nickname),
  granted_at: isoTime(grant.grantedAt),
  created_at: isoTime(grant.grantedAt),
  expires_at: isoTime(grant.grantedAt + 30 * DAY),
  status: grant.revoked ? 'revoked' : 'active',
})

const grantsOf = (call: Call) => {
  const { id } = ownStrategy(call)
  return marketplace(call.world).grants.filter((grant) => grant.strategyId === id)
}

/** Users who lose their access can't go on with their copy either. */
function revokeGrant(call: Call) {
  const grant = grantsOf(call).find((it) => it.id === call.params.grantId)
  if (!grant) throw notFound(['授权不存在', 'There is no such grant'])
  grant.revoked = true
  // The copies belong to the user who had the grant, not to the caller, and are recognised by the
  // `templateId` they were made from. Only active ones have a run to end.
  for (const copy of ownStrategies(call.world, grant.userId)) {
    if (copy.templateId === grant.strategyId && copy.status === 'active') endRun(copy, 'paused')
  }
  return grantRow(call, grant)
}

/** Redeems an access code for a strategy. Users who already have access need none. */
function redeem(call: Call) {
  const { id } = call.params
  const granted = { strategy_id: id, granted: true }
  if (!findTemplate(call, id)) throw notFound(['策略不存在', 'There is no such strategy'])
  // Must come before the code is checked: redeeming twice then succeeds without adding a second
  // grant, which would use up another place.
  if (hasGrant(call, id)) return granted
  const given = textOf(call.body, 'code')
  // Strategies of the shared library also accept the sample code. No `AccessCode` needs to exist
  // for it, in which case the grant gets an empty `codeId`.
  const sample = sharedStrategies.some((strategy) => strategy.id === id) && given === SAMPLE_CODE
  const { codes, grants } = marketplace(call.world)
  const code = codes.find((it) => it.strategyId === id && it.code === given)
  // Uses the status from `codeRow`, so that a code is refused here exactly when the owner sees it
  // as revoked or expired.
  if (!sample && (!code || codeRow(call, code).status !== 'active')) {
    throw new Refusal(['访问码无效或已过期', 'The access code is invalid or has expired'])
  }
  // With `maxUses` 2 and two grants the third user is refused.
  if (code?.maxUses && grants.filter((grant) => grant.codeId === code.id).length >= code.maxUses) {
    throw new Refusal(['访问码使用人数已满', 'The code is used up'])
  }
  addGrant(call, id, code?.id ?? '')
  return granted
}

const M = '/api/v1/strategy-marketplace'

export const marketplaceCalls = [
  get(`${M}/`, 'optional', list),
  post(`${M}/{id}/publish`, 'required', (call) => publish(call, textOf(call.body, 'marketplace_access'))),
  put('/api/v1/strategies/{id}/share', 'required', (call) => {
    // Anything but "true" makes the strategy private, including a missing parameter.
    const open = call.query.get('is_public') === 'true'
    return { ...publish(call, open ? 'public_free' : 'private'), is_public: open }
  }),
  get(`${M}/{id}/access-codes`, 'required', (call) => codesOf(call).map((code) => listedRow(call, code))),
  post(`${M}/{id}/access-codes`, 'required', createCode),
  post(`${M}/{id}/access-codes/{codeId}/revoke`, 'required', (call) => {
    const code = oneCode(call)
    code.revoked = true
    return codeRow(call, code)
  }),
  post(`${M}/{id}/access-codes/{codeId}/renew`, 'required', (call) => {
    const code = oneCode(call)
    // Adds to the time that is left: 5 days left and 30 more make 35. A code that has already
    // expired gets the 30 days from now. A revoked code stays revoked.
    code.expiresAt = Math.max(code.expiresAt, nowSeconds()) + daysOf(call)
    return codeRow(call, code)
  }),
  get(`${M}/{id}/access-codes/{codeId}/grants`, 'required', (call) => {
    const code = oneCode(call)
    const grants = grantsOf(call).filter((grant) => grant.codeId === code.id)
    // Goes through `listedRow` so that this call doesn't show the whole code where the list of
    // codes leaves it out.
    const { code: whole, code_label } = listedRow(call, code)
    return { code: whole, code_label, items: grants.map((grant) => grantRow(call, grant)) }
  }),
  get(`${M}/{id}/grants`, 'required', (call) => ({
    items: grantsOf(call).map((grant) => grantRow(call, grant)),
  })),
  post(`${M}/{id}/grants/{grantId}/revoke`, 'required', revokeGrant),
  post(`${M}/{id}/redeem`, 'required', redeem),
]
