import DOMPurify, { type Config } from 'dompurify'
import { apiOrigin, resolveAssetUrl } from '@/api/assets'
import { getWebOrigin, isWebLink } from '@/platform/links'
import { findLinkedPage } from '@/platform/openLink'
import { getOrigin } from '@/platform/system'

const TAGS =
  'a article b blockquote br caption code del div em figcaption figure h1 h2 h3 h4 h5 h6 hr i img li ol p pre s ' +
  'section small span strong sub sup table tbody td tfoot th thead tr u ul'

const RULES: Config = {
  ALLOWED_TAGS: TAGS.split(' '),
  ALLOWED_ATTR: ['alt', 'colspan', 'height', 'href', 'rowspan', 'src', 'title', 'width'],
  ALLOWED_URI_REGEXP: /^https?:/i,
  ALLOW_ARIA_ATTR: false,
  ALLOW_DATA_ATTR: false,
}

/** Completes addresses without a scheme or host. Other schemes stay as they are, for the rules to refuse. */
function completeAddress(address: string): string {
  // The app's own pages are where the app is, even if the service has another host.
  const page = findLinkedPage(address)
  if (page) return getOrigin() + page
  const isAddress = address !== '' && !address.startsWith('#') && URL.canParse(address, getOrigin())
  const here = isAddress ? new URL(address, getOrigin()).href : ''
  if (!isWebLink(here)) return address
  const atService = resolveAssetUrl(address)
  // No host is configured when the service itself serves the app.
  return isWebLink(atService) ? atService : here
}

/** For a completed address. */
const isAtService = (address: string) => getWebOrigin(address) === (apiOrigin() || getOrigin())

DOMPurify.addHook('uponSanitizeAttribute', (_element, attribute) => {
  if (['href', 'src'].includes(attribute.attrName)) attribute.attrValue = completeAddress(attribute.attrValue)
})

export interface TextOrigin {
  /** We have written the HTML ourselves, around a text from outside. Its styles stay. */
  styled?: boolean
  /**
   * The service passes on what an AI or another user has written. A picture's address could then carry the user's data
   * to any host, so only pictures of the service itself load. Of others, the alternative text stays.
   */
  passedOn?: boolean
}

/**
 * Keeps only what may be shown of HTML from outside: text with its structure, and links and pictures with web
 * addresses. Its own colours and sizes go too: they weren't made for this screen, or for both themes.
 */
export function cleanHtml(html: string, { styled, passedOn }: TextOrigin = {}): DocumentFragment {
  const rules = { ...RULES, ...(styled && { ADD_ATTR: ['style'] }), RETURN_DOM_FRAGMENT: true } as const
  const content = DOMPurify.sanitize(html, rules) ?? new DocumentFragment()
  for (const image of content.querySelectorAll('img')) {
    const address = image.getAttribute('src') ?? ''
    if (passedOn && !isAtService(address)) image.replaceWith(image.alt)
    // The sanitizer itself would allow pictures that carry their data in the address.
    else if (!isWebLink(address)) image.remove()
    else image.loading = 'lazy'
  }
  // A picture's own size reserves its room while it loads. On anything else it would change the look.
  for (const element of content.querySelectorAll(':not(img)')) {
    element.removeAttribute('width')
    element.removeAttribute('height')
  }
  for (const paragraph of content.querySelectorAll('p')) {
    if (/^[ \t\r\n]*(<br>)?[ \t\r\n]*$/.test(paragraph.innerHTML)) paragraph.remove()
  }
  return content
}
