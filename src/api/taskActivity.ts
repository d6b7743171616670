import { client, path } from './client'

/** Activities that consist of tasks. The service grants their rewards after a review. */
export const taskActivityApi = {
  getEntryConfig: () => client.get('/api/v1/task-activities/entry-config', { auth: 'optional' }),
  getMine: (query?: { include_ended?: boolean }) =>
    client.get('/api/v1/task-activities/mine', { auth: true, query }),
  getDetail: (code: string) => client.get(path`/api/v1/task-activities/${code}`, { auth: true }),
}
