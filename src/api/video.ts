/*
 * Wraps three GET calls to the video endpoints; the list can be paged and limited to one category.
 */
import { client, path, type Id, type Paging } from './client'

export const videoApi = {
  getCategories: () => client.get('/api/v1/video-categories'),
  getVideos: (query?: Paging & { category_id?: Id }) => client.get('/api/v1/videos/', { query }),
  getVideoDetail: (id: Id) => client.get(path`/api/v1/videos/${id}`),
}
