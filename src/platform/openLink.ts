import { toast } from './dialogs'
import { isWebLink } from './links'
import { open } from './pages'
import { readPageUrl, type PageUrl } from './pageTable'
import { getOrigin } from './system'

/**
 * The page of the app that a link leads to, whether or not it names the address that serves the app, or begins with a
 * slash.
 */
export function findLinkedPage(link: string): PageUrl | null {
  const address = link.trim()
  const origin = getOrigin()
  return readPageUrl(
    address.startsWith(`${origin}/`) ? address.slice(origin.length) : address.replace(/^pages\//, '/pages/'),
  )
}

/** Follows a link from the service: to a page of the app, or else to a web page. Refuses anything else. */
export function openLink(link: string): void {
  const address = link.trim()
  const page = findLinkedPage(address)
  if (page) void open(page)
  else if (isWebLink(address)) void open('/pages/webview/index', { url: address })
  else toast('webview_index_pages_text1')
}
