import { client, path, type CallOptions, type Id, type Paging } from './client'

export const newsApi = {
  getList: (query?: Paging & { source?: string }, options?: CallOptions) =>
    client.get('/api/v1/news/', { ...options, query }),
  /** `trigger_ai` asks for the AI's reading of the article too, which takes a while. */
  getDetail: (id: Id, query?: { trigger_ai?: boolean }) =>
    client.get(path`/api/v1/news/${id}`, { query, silent: true }),
  getSources: () => client.get('/api/v1/news/sources', { silent: true }),
}
