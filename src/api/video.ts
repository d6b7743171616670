import { client, path, type Id, type Paging } from './client'

export const videoApi = {
  getCategories: () => client.get('/api/v1/video-categories', { loading: true }),
  getVideos: (query?: Paging & { category_id?: Id }) =>
    client.get('/api/v1/videos/', { loading: true, query }),
  getVideoDetail: (id: Id) => client.get(path`/api/v1/videos/${id}`, { loading: true }),
}
