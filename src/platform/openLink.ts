import { toast } from './dialogs'
import { isWebLink } from './links'
import { open } from './pages'
import { readPageUrl } from './pageTable'

/** Follows a link that the service has sent: to a page of the app, else to a web page. Anything else is refused. */
export function openLink(link: string): void {
  const address = link.trim()
  const page = readPageUrl(address)
  if (page) void open(page)
  else if (isWebLink(address)) void open('/pages/webview/index', { url: address })
  else toast('webview_index_pages_text1')
}
