import { client, path } from './client'

/** The bonus for users who run a strategy for the first time. */
export const campaignApi = {
  /** Without a code, the campaign that is on now. */
  current: (code?: string) => client.get('/api/v1/campaigns/current', { auth: 'optional', query: { code } }),
  enroll: (code: string) =>
    client.post(path`/api/v1/campaigns/${code}/enroll`, {}, { auth: true, needsProof: true }),
}
