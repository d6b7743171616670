import { toast } from './dialogs'
import { isWebLink } from './links'
import { open } from './pages'
import { readPageUrl } from './pageTable'

/** Follows a link from the service: to a page of the app, or else to a web page. Refuses anything else. */
export function openLink(link: string): void {
  const address = link.trim()
  const page = readPageUrl(address)
  if (page) void open(page)
  else if (isWebLink(address)) void open('/pages/webview/index', { url: address })
  else toast('webview_index_pages_text1')
}
