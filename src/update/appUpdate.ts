/*
 * Finds out whether the service offers a newer version of the app and brings it onto the phone. A
 * check compares the running version with the offered one, asks the user, and then either opens
 * the update's page or downloads, verifies and installs a package through the shell's installer.
 * Failures on the way to an installed package travel as errors whose message is meant for the
 * user, and checkAppUpdate turns them into a toast and false.
 */
import {
  fetchLatestVersionLabel,
  fetchUpdateInfo,
  isPackageSource,
  stripVersionPrefix,
  type AppVersion,
  type UpdateInfo,
  type UpdatePlatform,
} from '@/api/appUpdate'
import { $tr } from '@/locale'
import { confirm, hideLoading, showLoading, toast } from '@/platform/dialogs'
import { openExternal } from '@/platform/links'
import { getShell, type Installer } from '@/platform/shell'
import { APP_VERSION, APP_VERSION_CODE, getPlatformName } from '@/platform/system'

export type { UpdateInfo }

interface CheckOptions {
  /** Says nothing unless there is a newer version. */
  silent?: boolean
  /** Offers the update to the user. Resolves with the answer. */
  presentUpdate?: (info: UpdateInfo) => Promise<boolean>
}

export function getCurrentAppVersion(): AppVersion {
  const shell = getShell()
  // A shell without a code yields 0, which makes isNewerVersion compare the version names instead.
  if (shell?.version) return { version: shell.version, versionCode: shell.versionCode ?? 0 }
  return { version: APP_VERSION, versionCode: APP_VERSION_CODE }
}

export const getAppVersionLabel = () => `v${getCurrentAppVersion().version}`

/** The version in the store, on an iPhone only. */
export async function getIosStoreVersionLabel(): Promise<string> {
  return getShell() && getPlatformName() === 'ios' ? fetchLatestVersionLabel('ios') : ''
}

/** Null in a browser, which always runs the newest version: only the app on a phone needs updates. */
function getUpdatePlatform(): UpdatePlatform | null {
  const platform = getPlatformName()
  return getShell() && platform !== 'web' ? (platform as UpdatePlatform) : null
}

export function isNewerVersion(current: AppVersion, offered: AppVersion): boolean {
  // Codes decide only when both sides have one, since 0 stands for unknown.
  if (current.versionCode > 0 && offered.versionCode > 0) return offered.versionCode > current.versionCode
  const [now, then] = [current, offered].map(({ version }) => (version.match(/\d+/g) ?? []).map(Number))
  // The first place that differs decides. For 1.2.11 against 1.10 the differences are 0, 8 and
  // -11, so 8 is found and the offer is newer. Equal versions leave nothing to find and count as
  // not newer.
  const difference = Array.from(
    { length: Math.max(now!.length, then!.length) },
    (_, place) => (then![place] ?? 0) - (now![place] ?? 0),
  ).find(Boolean)
  return (difference ?? 0) > 0
}

/** A newer version, or null. Shows nothing. */
export async function detectAppUpdate(): Promise<UpdateInfo | null> {
  const platform = getUpdatePlatform()
  const current = getCurrentAppVersion()
  const info = platform && (await fetchUpdateInfo(platform, current))
  return info && isNewerVersion(current, info) ? info : null
}

/**
 * A failed request rejects here too, because detectAppUpdate catches nothing.
 */
export const isAppUpdateAvailable = async () => (await detectAppUpdate()) !== null

/** The check that users ask for themselves. Resolves with whether they took an update. */
export async function checkAppUpdate({
  silent = false,
  presentUpdate = askForUpdate,
}: CheckOptions = {}): Promise<boolean> {
  // Every refusal ends in false, and silent mutes failures as well as the plain answers.
  const decline = (text: string) => {
    if (!silent) toast(text)
    return false
  }
  if (!getShell()) return decline('utils_appupdate_utils_text12')
  const platform = getUpdatePlatform()
  if (!platform) return decline('utils_appupdate_utils_text13')
  try {
    const current = getCurrentAppVersion()
    const info = await fetchUpdateInfo(platform, current)
    if (info === null) return decline('utils_appupdate_utils_text14')
    if (!info || !isNewerVersion(current, info)) return decline('utils_appupdate_utils_text15')
    hideLoading()
    // Both awaits must stay inside the try: a bare returned promise would reject past the catch
    // and show no text.
    return (await presentUpdate(info)) && (await downloadAndInstallUpdate(info))
  } catch (error) {
    return decline(explainUpdateFailure(error))
  } finally {
    hideLoading()
  }
}

export const explainUpdateFailure = (error: unknown) =>
  (error instanceof Error && error.message) || 'utils_appupdate_utils_text16'

function askForUpdate(info: UpdateInfo): Promise<boolean> {
  const version = stripVersionPrefix(info.version)
  return confirm({
    title: info.title,
    content: `${$tr('utils_appupdate_utils_text17', { version })}\n\n${info.notes}`,
    confirmText: 'mine_about_app_pages_text4',
    showCancel: !info.force,
  })
}

/** Installs a package, or opens the update's page. Rejects with the text to show. */
export async function downloadAndInstallUpdate(info: UpdateInfo): Promise<true> {
  const installer = getShell()?.installer
  // The page wins for type url even when an installer exists. Other types use it only when there
  // is no installer.
  if (info.fileType === 'url' || (!installer && info.pageUrl)) {
    if (!openExternal(info.pageUrl)) throw new Error($tr('utils_appupdate_utils_text5'))
    return true
  }
  if (!installer) throw new Error($tr('utils_appupdate_utils_text1'))
  // Checked before the permission and the download, so a refused address costs the user no
  // question.
  if (!isPackageSource(info.downloadUrl)) throw new Error($tr('utils_appupdate_utils_text5'))

  if (info.fileType === 'apk') await requirePermission(installer)

  const isInPlace = info.fileType === 'wgt' || info.fileType === 'wgtu'
  // The loading display goes away on failure too, and before the question about restarting.
  try {
    const path = await download(installer, info)
    showLoading('utils_appupdate_utils_text4')
    await installer
      .install(path, isInPlace ? { force: info.force } : {})
      .catch(failWith('utils_appupdate_utils_text6'))
  } finally {
    hideLoading()
  }
  // A forced update still waits for the question to close, then restarts whatever the answer.
  // Packages of other types only get a toast.
  if (!isInPlace) toast('utils_appupdate_utils_text11', { duration: 2500 })
  else if ((await askForRestart(info)) || info.force) installer.restart()
  return true
}

async function download(installer: Installer, info: UpdateInfo): Promise<string> {
  const title = $tr('utils_appupdate_utils_text3')
  showLoading(title)
  const file = await installer
    .download(info.downloadUrl, `torvane-${Date.now()}.${info.fileType}`, (share) => {
      // The share is clamped first, so 0.678 shows 67%, 1.2 shows 100% and a negative one 0%.
      showLoading(`${title} ${Math.floor(Math.min(Math.max(share, 0), 1) * 100)}%`)
    })
    .catch(failWith('utils_appupdate_utils_text5'))
  // An empty digest skips the comparison. Only the file's side is lowercased, so info.sha256 has
  // to arrive in lower case.
  if (info.sha256 && file.sha256.toLowerCase() !== info.sha256)
    throw new Error($tr('utils_appupdate_utils_text6'))
  return file.path
}

async function requirePermission(installer: Installer): Promise<void> {
  // Only an explicit false stops the update.
  if ((await installer.canInstallPackages()) !== false) return
  const agreed = await confirm({
    title: 'utils_appupdate_utils_text18',
    content: 'utils_appupdate_utils_text19',
    confirmText: 'utils_appupdate_utils_text20',
  })
  if (agreed) installer.openInstallSettings()
  // Thrown even after the settings open, so the update ends here and the user has to start it
  // again.
  throw new Error($tr('utils_appupdate_utils_text19'))
}

const askForRestart = (info: UpdateInfo) =>
  confirm({
    title: 'utils_appupdate_utils_text8',
    content: 'utils_appupdate_utils_text9',
    confirmText: 'utils_appupdate_utils_text10',
    showCancel: !info.force,
  })

/** Puts one of our texts before the phone's own words. */
const failWith = (text: string) => (reason: unknown) => {
  // A null reason or one without a message leaves just our text.
  const { message = '' } = (reason ?? {}) as { message?: string }
  throw new Error(message ? `${$tr(text)}: ${message}` : $tr(text))
}
