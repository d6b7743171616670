/*
 * Checks three decisions about keys: whether the connection to the service is private enough for
 * them, what a reply says of their permissions, and whether those allow trading.
 */
import { expect, test } from 'vitest'
import { isPrivate, mayTrade, readKeyPermissions } from './bitgetKeys'

// "10.api.test" begins like a local address but is a name, so it needs https. An empty address
// resolves to the origin, which is plain http here.
test.each([
  ['https://api.test', true],
  ['http://api.test', false],
  ['http://10.api.test', false],
  ['http://192.168.1.7:5173', true],
  ['http://localhost:5173', true],
  ['', false],
])('a key may be sent to "%s": %s', (service, may) => expect(isPrivate(service, 'http://app.test')).toBe(may))

test('permissions are read from either level, and from one text', () => {
  const permissions = { permissions: 'uta_mgt, uta_trade,', perm_type: 'read_write', ips_count: '2' }
  const read = { type: 'read_write', accountMode: '', holdMode: '', scopes: ['uta_mgt', 'uta_trade'], ips: 2 }
  expect(readKeyPermissions({ data: permissions })).toEqual(read)
  // The empty `permType` of the outer level must not hide the filled `perm_type` below it.
  expect(readKeyPermissions({ data: { permType: '', data: permissions } })).toEqual(read)
  expect(readKeyPermissions({ data: null }).scopes).toEqual([])
})

// "read_only" outweighs a trading scope. Null means undecided: either no scopes are listed, or one
// of them, such as "contract", is unknown to the app.
test.each([
  [{ perm_type: 'read_write', permissions: ['uta_mgt', 'uta_trade'] }, true],
  [{ permissions: ['UTA_TRADE'] }, true],
  [{ perm_type: 'read_only', permissions: ['uta_trade'] }, false],
  [{ perm_type: 'read_write', permissions: ['uta_mgt'] }, false],
  [{ perm_type: 'read_write' }, null],
  [{ permissions: ['uta_mgt', 'contract'] }, null],
])('strategies can trade with a key that has %j: %s', (reply, may) =>
  expect(mayTrade(readKeyPermissions(reply))).toBe(may),
)
