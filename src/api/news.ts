import { client, path, type Id, type Paging } from './client'

export const newsApi = {
  getList: (query?: Paging & { source?: string }) => client.get('/api/v1/news/', { query }),
  /** `trigger_ai` also asks for the AI's view of the article, which takes a while. */
  getDetail: (id: Id, query?: { trigger_ai?: boolean }) => client.get(path`/api/v1/news/${id}`, { query }),
  getSources: () => client.get('/api/v1/news/sources'),
}
