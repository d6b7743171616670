import { client, path } from './client'

/** Pages that the service's editors write, such as "about_us". */
export const siteContentApi = {
  getDetail: (key: string) => client.get(path`/api/v1/site-contents/${key}`),
}
