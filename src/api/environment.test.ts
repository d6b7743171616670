/*
 * Checks how the service's address and its two socket addresses come out of the settings, for full
 * addresses, bare paths and nothing at all.
 */
import { expect, test } from 'vitest'
import { readEndpoints } from './environment'

const ORIGIN = 'https://app.test'

// A bare path such as /service keeps its place as the base, but names no host, so both sockets
// stay empty.
test.each([
  ['https://h/', 'https://h', 'wss://h/ws/', 'wss://h/api/bg/v1/market/ws'],
  ['http://h:8080/x/', 'http://h:8080/x', 'ws://h:8080/ws/', 'ws://h:8080/api/bg/v1/market/ws'],
  ['{origin}', 'https://app.test', 'wss://app.test/ws/', 'wss://app.test/api/bg/v1/market/ws'],
  ['/service//', '/service', '', ''],
  [undefined, '', '', ''],
])('the service at %s', (API_BASE_URL, baseURL, wsURL, bgMarketWsURL) => {
  expect(readEndpoints({ API_BASE_URL }, ORIGIN)).toEqual({ baseURL, wsURL, bgMarketWsURL })
})

// Only the path gets its single slash, so ?v=2 survives behind it. /live// is no full address and
// is trimmed as plain text.
test.each([
  ['wss://h/live', 'wss://h/live/'],
  [' wss://h/live///?v=2 ', 'wss://h/live/?v=2'],
  ['/live//', '/live/'],
])('the socket at %s is %s', (WS_BASE_URL, wsURL) => {
  expect(readEndpoints({ API_BASE_URL: '/', WS_BASE_URL }, ORIGIN).wsURL).toBe(wsURL)
})

test('the market socket can be set by itself', () => {
  expect(readEndpoints({ BG_MARKET_WS_URL: 'wss://m/x//' }, ORIGIN).bgMarketWsURL).toBe('wss://m/x')
})
