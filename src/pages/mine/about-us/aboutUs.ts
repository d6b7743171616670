import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { siteContentApi } from '@/api/siteContent'

/** As the service's editors wrote it, in HTML. */
export async function fetchAboutUs(): Promise<string | null> {
  const field = fieldsOf(unwrapData(await siteContentApi.getDetail('about_us')))
  return field.text('content', 'body', 'html') || null
}
