/*
 * Reads strategy templates, as a list or singly, without passing a login option.
 */
import { client, path, type Id, type Paging } from './client'

export const strategyTemplateApi = {
  getList: (query?: Paging) => client.get('/api/v1/strategy-templates/', { query }),
  getDetail: (id: Id) => client.get(path`/api/v1/strategy-templates/${id}`),
}
