/*
 * Tests how update answers are fetched and read, from the order of addresses to the kind of
 * package and the plain text of release notes. The fetching tests fill `replies` by path and check
 * `asked` for what was requested; the others call the parsing functions directly.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { fetchUpdateInfo, htmlToPlainText, parseUpdateInfo, resolvePackageType } from './appUpdate'

vi.mock('./environment', () => ({ envConfig: { baseURL: 'https://service.test' } }))

const current = { version: '1.2.11', versionCode: 1211 }
let replies: Record<string, unknown>
const asked: string[] = []

beforeEach(() => {
  asked.length = 0
  // The query is cut off before the lookup. A path without an entry in `replies` gets a reply that
  // isn't ok, which the code under test reads as no answer.
  vi.stubGlobal('fetch', async (url: string) => {
    const path = url.replace('https://service.test', '').split('?')[0]!
    asked.push(path)
    return { ok: path in replies, json: async () => replies[path] }
  })
})

test('the first address answers alone, and names the next version by itself', async () => {
  replies = {
    '/api/v1/app/check-update': {
      code: 0,
      data: {
        has_update: true,
        version: 'v1.3.0',
        download_url: '/files/app.wgt',
        sha256: 'AB',
        force_update: 1,
      },
    },
  }
  // The reply has no version code, so the current 1211 is raised to 1212. The relative address
  // gets the service's host, and the notes fall back to a standard question.
  expect(await fetchUpdateInfo('android', current)).toMatchObject({
    title: '检测到新版本 v1.3.0',
    versionCode: 1212,
    downloadUrl: 'https://service.test/files/app.wgt',
    fileType: 'wgt',
    sha256: 'ab',
    force: true,
    notes: '是否立即更新？',
  })

  replies = { '/api/v1/app/check-update': { has_update: false }, '/api/v1/app-version/latest': {} }
  expect(await fetchUpdateInfo('android', current)).toBe(false)
  // One request for each of the two calls: a plain "no update" also ends the search, so the
  // fallback address isn't asked.
  expect(asked).toHaveLength(2)
})

test('without it the others are asked until one says something', async () => {
  replies = {
    '/api/v1/app/check-update': { code: 500 },
    '/api/v1/app-version': {
      data: { ios: { version: '9' }, android: { version: '2', apkUrl: '//cdn.test/a.apk' } },
    },
  }
  // The first answer has an error code and the second address fails. The third has a record per
  // platform, of which only the Android one counts, and the search stops there.
  expect(await fetchUpdateInfo('android', current)).toMatchObject({
    version: '2',
    downloadUrl: 'https://cdn.test/a.apk',
    fileType: 'apk',
  })
  expect(asked).toEqual(['/api/v1/app/check-update', '/api/v1/app-version/latest', '/api/v1/app-version'])
  replies = {}
  expect(await fetchUpdateInfo('android', current)).toBeNull()
})

// An explicit "no" wins even beside a version and an address, and a listed row is matched whatever
// the case of its platform. A "yes" without an address gives null, since there would be nothing to
// download.
test.each([
  [{ needUpdate: 'no', version: '2', url: '/a' }, false],
  [{ items: [{ os: 'iOS', updatable: 0 }] }, false],
  [{ hasUpdate: 'Y', version: '2' }, null],
  [[], null],
])('%o says %s', (reply, answer) => expect(parseUpdateInfo(reply, 'ios')).toBe(answer))

// A package address never counts as a page, not even on a phone that can't install it. A download
// address without a package ending does.
test.each([
  ['/a.apk', '', 'android', ''],
  ['/a.apk', 'itms-apps://store.test/1', 'ios', 'itms-apps://store.test/1'],
  ['/a.apk', '', 'ios', ''],
  ['/get', '', 'android', 'https://service.test/get'],
] as const)('of %s and "%s" on %s only a page opens outside: "%s"', (download_url, link, platform, pageUrl) =>
  expect(parseUpdateInfo({ version: '2', download_url, link }, platform)).toMatchObject({ pageUrl }),
)

// The ending is read without the query and in any case, and a known kind named by the service
// overrides it. A store link stays a page whatever it is called, and an unknown name such as
// "page" is ignored.
test.each([
  ['https://cdn.test/a.WGT?v=1', 'ios', '', 'wgt'],
  ['https://cdn.test/a.wgt', 'android', 'APK', 'apk'],
  ['https://cdn.test/a.apk', 'ios', '', 'url'],
  ['https://apps.apple.com/app/x.ipa', 'ios', 'ipa', 'url'],
  ['https://cdn.test/download', 'android', 'page', 'url'],
] as const)('%s on %s, named "%s", is %s', (url, platform, named, kind) => {
  expect(resolvePackageType(url, platform, named)).toBe(kind)
})

test('release notes keep their lines and points as plain text', () => {
  const html = '<h2>New &amp; fast</h2>\n<p>One<br>two</p><ul><li class="x">a &lt; b</li><li>c</li></ul>'
  // The blank line comes from the closing heading plus the line break after it in the HTML; spaces
  // left by removed tags around line breaks vanish.
  expect(htmlToPlainText(html)).toBe('New & fast\n\nOne\ntwo\n• a < b\n• c')
})
