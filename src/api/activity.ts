/*
 * Turns activity requests into plain functions that hand back whatever `client` returns. Ids
 * inside an address go through `path`, and applying and claiming share the `joining` options. Both
 * batch calls build their body with `idsBody`, which decides whether they name activities or cover
 * them all.
 */
import { client, path, type CallOptions, type Id, type Paging } from './client'
import { toWireId } from './fields'
import { hasValue } from './reply'

const joining: CallOptions = { auth: true, needsProof: true }

export const activityApi = {
  getList: (query?: Paging & { status?: string }) =>
    client.get('/api/v1/activities/', { auth: 'optional', query }),
  getMine: (query?: Paging) => client.get('/api/v1/activities/mine', { auth: true, query }),
  getDetail: (id: Id) => client.get(path`/api/v1/activities/${id}`),
  apply: (id: Id) => client.post(path`/api/v1/activities/${id}/apply`, {}, joining),

  /** Without ids, it joins every activity that is open to the user. */
  batchApply: (ids?: unknown[]) => client.post('/api/v1/activities/batch-apply', idsBody(ids), joining),
  getBatchApplyStatus: () => client.get('/api/v1/activities/batch-apply/status', { auth: true }),
  /** Without ids, it claims every reward that is due. */
  batchClaimRewards: (ids?: unknown[]) =>
    client.post('/api/v1/activities/batch-claim-rewards', idsBody(ids), joining),
  getBatchClaimRewardStatus: () =>
    client.get('/api/v1/activities/batch-claim-rewards/status', { auth: true }),

  getCountries: () => client.get('/api/v1/activities/countries/list'),
  getCities: (query?: object) => client.get('/api/v1/activities/cities/list', { query }),
}

/**
 * Ids without a value are dropped after `toWireId`. If nothing is left, the body is {} just as
 * without a list, so `batchApply([])` asks for every open activity, not for none.
 */
function idsBody(ids?: unknown[]): { activity_ids?: unknown[] } {
  const activity_ids = Array.isArray(ids) ? ids.map(toWireId).filter(hasValue) : []
  return activity_ids.length ? { activity_ids } : {}
}
