/*
 * Feeds links to `openLink` and checks both outcomes of each: the arguments `open` got and the
 * toast that shows. `open` is mocked, so no navigation runs.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { dialogs, toast } from './dialogs'
import { openLink } from './openLink'
import { open } from './pages'

vi.mock('./pages')
beforeEach(() => {
  vi.clearAllMocks()
  // The toast outlives a test, so a known text replaces it: a row that expects 'nothing' proves
  // that no toast came.
  toast('nothing')
})

test.each([
  [' /pages/market/detail?pair=BTC-USDT ', ['/pages/market/detail?pair=BTC-USDT'], 'nothing'],
  ['pages/market/detail?pair=X', ['/pages/market/detail?pair=X'], 'nothing'],
  [`${location.origin}/pages/market/detail?pair=X`, ['/pages/market/detail?pair=X'], 'nothing'],
  [
    'https://example.com/pages/market/detail',
    ['/pages/webview/index', { url: 'https://example.com/pages/market/detail' }],
    'nothing',
  ],
  ['HTTPS://example.com/a?b=1', ['/pages/webview/index', { url: 'HTTPS://example.com/a?b=1' }], 'nothing'],
  ['/pages/gone', undefined, 'webview_index_pages_text1'],
  ['pages/gone', undefined, 'webview_index_pages_text1'],
  ['//example.com', undefined, 'webview_index_pages_text1'],
  ['javascript:alert(1)', undefined, 'webview_index_pages_text1'],
  ['itms-services://?action=download-manifest', undefined, 'webview_index_pages_text1'],
])('a link of the service opens a page of the app or of the web, nothing else: %s', (link, opened, told) => {
  openLink(link)
  // Without a call, `calls[0]` is undefined, which is what the refused rows expect.
  expect(vi.mocked(open).mock.calls[0]).toEqual(opened)
  expect(dialogs.toast?.text).toBe(told)
})
