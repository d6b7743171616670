/*
 * Checks which address a picture loads from and which field of a row is picked. The module reads
 * its host list once, on import, so every test loads a fresh copy through `loadAssets` with its
 * own base address.
 */
import { expect, test, vi } from 'vitest'

async function loadAssets(baseURL: string) {
  // Without the reset, a later import would return the cached module with the earlier base
  // address. The stub and the mock must both be in place before the import below.
  vi.resetModules()
  vi.stubEnv('TORVANE_ASSET_HOSTS', 'assets.test, cdn.test')
  vi.doMock('./environment', () => ({ envConfig: { baseURL } }))
  return import('./assets')
}

test.each([
  ['/static/a.png', 'http://api.test:8080/static/a.png'],
  ['./img/a.png', 'http://api.test:8080/img/a.png'],
  ['img/a.png', 'http://api.test:8080/img/a.png'],
  ['data:image/png;base64,AA', 'data:image/png;base64,AA'],
  ['_doc/a.png', '_doc/a.png'],
  ['https://img.assets.test/a.png?w=1#x', 'http://api.test:8080/a.png?w=1#x'],
  ['//cdn.test/a.png', 'http://api.test:8080/a.png'],
  ['https://notassets.test/a.png', 'https://notassets.test/a.png'],
  ['//other.test/a b.png', 'https://other.test/a%20b.png'],
  ['', ''],
])('the picture %s is loaded from %s', async (given, address) => {
  const { resolveAssetUrl } = await loadAssets('http://api.test:8080/api')
  expect(resolveAssetUrl(given)).toBe(address)
})

test('without a host of the service, paths stay as they are', async () => {
  const { pickImageUrl } = await loadAssets('/api')
  expect(pickImageUrl({ thumb: '', iconUrl: '/a.png', cover: '/b.png' })).toBe('/a.png')
  expect(pickImageUrl({}, '/none.svg')).toBe('/none.svg')
})
