import { beforeEach, expect, test, vi } from 'vitest'
import type { UpdateInfo } from '@/api/appUpdate'
import { dialogs } from '@/platform/dialogs'
import type { Installer } from '@/platform/shell'
import { downloadAndInstallUpdate, isNewerVersion } from './appUpdate'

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
  downloadUrl: 'https://cdn.test/a.wgt',
  pageUrl: 'https://torvane.test/download',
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
  window.torvaneShell = { installer }
  vi.spyOn(window, 'open').mockReturnValue(null)
})

/** Answers the next question of the app. */
async function answer(yes: boolean) {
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

test('another package than the one that was promised is not installed', async () => {
  installer.download.mockResolvedValue({ path: '/a.wgt', sha256: 'cd'.repeat(32) })
  await expect(downloadAndInstallUpdate(info)).rejects.toThrow('安装更新失败')
  await expect(downloadAndInstallUpdate({ ...info, downloadUrl: 'http://cdn.test/a.wgt' })).rejects.toThrow(
    '下载',
  )
  expect(installer.install).not.toHaveBeenCalled()
  expect(dialogs.loading).toBeNull()
})

test('what can not be installed, or has no digest, opens as a page', async () => {
  await downloadAndInstallUpdate({ ...info, sha256: '' })
  window.torvaneShell = {}
  await downloadAndInstallUpdate(info)
  expect(window.open).toHaveBeenCalledTimes(2)
  expect(window.open).toHaveBeenCalledWith(info.pageUrl, '_blank', expect.any(String))
  expect(installer.download).not.toHaveBeenCalled()
})

test('an Android package waits for the permission to install it', async () => {
  installer.canInstallPackages.mockResolvedValue(false)
  const update = downloadAndInstallUpdate({ ...info, fileType: 'apk' })
  await Promise.all([expect(update).rejects.toThrow('请允许'), answer(true)])
  expect(installer.openInstallSettings).toHaveBeenCalled()
  expect(installer.download).not.toHaveBeenCalled()
})
