/*
 * Drives the update flow with a mocked installer in the window's shell and answers the app's
 * questions through the shared dialogs state. The version comparison is tested on its own, the
 * rest through downloadAndInstallUpdate. Each case checks which installer calls happened, and
 * several check that no loading display stays behind.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { UpdateInfo } from '@/api/appUpdate'
import { envConfig } from '@/api/environment'
import { dialogs } from '@/platform/dialogs'
import type { Installer } from '@/platform/shell'
import { downloadAndInstallUpdate, isNewerVersion } from './appUpdate'

// Places compare as numbers, so 1.10 beats 1.2.11 because 10 > 2, and a missing place counts as 0.
// In the last row both codes are positive, so 1212 > 1211 decides although 1.0 is the lower name.
test.each([
  ['1.2.11', 0, '1.2.9', 0, false],
  ['1.2.11', 0, '1.10', 0, true],
  ['1.2', 0, 'v1.2.0', 0, false],
  ['1.2.11', 1211, '1.0', 1212, true],
])('with %s (%i), %s (%i) is newer: %s', (version, versionCode, offered, code, newer) => {
  expect(isNewerVersion({ version, versionCode }, { version: offered, versionCode: code })).toBe(newer)
})

const digest = 'ab'.repeat(32)
const info: UpdateInfo = {
  title: '',
  version: '1.3.0',
  versionCode: 1300,
  notes: '',
  notesRichText: '',
  downloadUrl: 'https://service.test/a.wgt',
  pageUrl: '',
  fileType: 'wgt',
  sha256: digest,
  force: false,
  platform: 'android',
}
const installer = {
  download: vi.fn<Installer['download']>(),
  install: vi.fn<Installer['install']>(),
  restart: vi.fn<Installer['restart']>(),
  canInstallPackages: vi.fn<Installer['canInstallPackages']>(),
  openInstallSettings: vi.fn<Installer['openInstallSettings']>(),
}

beforeEach(() => {
  vi.clearAllMocks()
  installer.download.mockResolvedValue({ path: '/a.wgt', sha256: digest })
  installer.install.mockResolvedValue()
  // Set again before each test, because one of them replaces the shell with an empty one.
  window.torvaneShell = { installer }
  vi.spyOn(window, 'open').mockReturnValue(null)
  vi.spyOn(envConfig, 'baseURL', 'get').mockReturnValue('https://service.test')
})

/** Answers the next question of the app. */
async function answer(yes: boolean) {
  // The question appears only after several awaited steps, so answering at once would find an
  // empty list.
  await vi.waitFor(() => expect(dialogs.questions).toHaveLength(1))
  dialogs.questions[0]!.answer(yes)
}

test('a package that holds what the service said is installed, and the app restarts when the user agrees', async () => {
  const done = downloadAndInstallUpdate(info)
  await answer(true)
  expect(await done).toBe(true)
  expect(installer.install).toHaveBeenCalledWith('/a.wgt', { force: false })
  expect(installer.restart).toHaveBeenCalled()
  expect(dialogs.loading).toBeNull()
})

test('a package without a digest is installed too', async () => {
  const done = downloadAndInstallUpdate({ ...info, sha256: '', force: true })
  await answer(true)
  await done
  expect(installer.install).toHaveBeenCalledWith('/a.wgt', { force: true })
})

test.each<[string, Partial<UpdateInfo>, RegExp]>([
  ['another package than the one that was promised', { sha256: 'cd'.repeat(32) }, /安装更新失败/],
  ['a package over an open connection', { downloadUrl: 'http://service.test/a.wgt' }, /下载更新失败/],
  ['a package from a stranger', { downloadUrl: 'https://service.test.evil.test/a.apk' }, /下载更新失败/],
])('%s is neither installed nor opened', async (_, change, reason) => {
  // The first case downloads and then fails on the digest; the other two fail on the address
  // before any download. The last host merely begins with the service's name, so comparing
  // prefixes would not be enough.
  await expect(downloadAndInstallUpdate({ ...info, ...change })).rejects.toThrow(reason)
  expect(installer.install).not.toHaveBeenCalled()
  expect(window.open).not.toHaveBeenCalled()
  expect(dialogs.loading).toBeNull()
})

test('without an installer the page of the update opens, and never its package', async () => {
  window.torvaneShell = {}
  // With pageUrl empty there is nothing to fall back on, so the call rejects instead of opening
  // downloadUrl.
  await expect(downloadAndInstallUpdate(info)).rejects.toThrow('当前环境不支持应用更新')
  expect(window.open).not.toHaveBeenCalled()
  const pageUrl = 'https://torvane.test/download'
  await downloadAndInstallUpdate({ ...info, pageUrl })
  expect(window.open).toHaveBeenCalledWith(pageUrl, '_blank', expect.any(String))
})

test('an Android package waits for the permission to install it', async () => {
  installer.canInstallPackages.mockResolvedValue(false)
  const update = downloadAndInstallUpdate({ ...info, fileType: 'apk' })
  // The update rejects right after the answer, so the expectation has to be attached before
  // answering; otherwise the rejection could go unhandled.
  await Promise.all([expect(update).rejects.toThrow('请允许'), answer(true)])
  expect(installer.openInstallSettings).toHaveBeenCalled()
  expect(installer.download).not.toHaveBeenCalled()
})
