import { client, path, type Id, type Paging } from './client'

export const helpArticleApi = {
  getList: (query?: Paging) => client.get('/api/v1/help-articles/', { query }),
  /** Silent: if it fails, users can still read what the list has brought. */
  getDetail: (id: Id) => client.get(path`/api/v1/help-articles/${id}`),
}
