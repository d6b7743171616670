/*
 * Reads help articles, as a list or one by id, without a login.
 */
import { client, path, type Id, type Paging } from './client'

export const helpArticleApi = {
  getList: (query?: Paging) => client.get('/api/v1/help-articles/', { query }),
  getDetail: (id: Id) => client.get(path`/api/v1/help-articles/${id}`),
}
