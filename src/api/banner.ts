/*
 * Reads banners through the shared client; only the list passes a login option, as optional.
 */
import { client, path, type Id, type Paging } from './client'

export const bannerApi = {
  getList: (query?: Paging) => client.get('/api/v1/banners/', { auth: 'optional', query }),
  getAll: (query?: Paging) => client.get('/api/v1/banners/all', { query }),
  getDetail: (id: Id) => client.get(path`/api/v1/banners/${id}`),
}
