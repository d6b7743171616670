import { $tr } from '@/locale'
import { readHosts } from '@/platform/links'
import { buildCommonHeaders } from './request'
import { envConfig } from './environment'
import { fieldsOf, readFlag } from './fields'
import { hasValue, isPlainObject } from './reply'

export type UpdatePlatform = 'android' | 'ios'
/** wgt and wgtu are installed into the running app, apk and ipa by the phone's installer; url is a page to open. */
export type PackageKind = 'wgt' | 'wgtu' | 'apk' | 'ipa' | 'url'

export interface AppVersion {
  version: string
  /** 0 if unknown. */
  versionCode: number
}

export interface UpdateInfo extends AppVersion {
  title: string
  /** The release notes as plain text, and as they came. Those may be HTML, so only `RichText` may show them. */
  notes: string
  notesRichText: string
  downloadUrl: string
  /** Where users get the update themselves; empty if there is only a package. */
  pageUrl: string
  fileType: PackageKind
  /** The package's SHA-256; empty if the service didn't say. */
  sha256: string
  /** The user can't decline the update. */
  force: boolean
  platform: UpdatePlatform
}

/** An update; false if the service says that there is none, null if it says nothing useful. */
export type UpdateAnswer = UpdateInfo | false | null

/** Asked in this order if the first address gives no answer. */
const UPDATE_FALLBACK_ENDPOINTS = [
  '/api/v1/app-version/latest',
  '/api/v1/app-version',
  '/api/v1/app/update',
  '/api/v1/system/app-version',
  '/app/update.json',
]
const NO_UPDATE_KEYS = ['hasUpdate', 'needUpdate', 'need_upgrade', 'needUpgrade', 'updatable']
const URL_NAMES = ['download', 'package', 'apk', 'wgt'].map((kind) => `${kind}_url`)
const PAGE_NAMES = ['url', 'link', 'store_url', 'ios_url']
const PACKAGE_HOSTS = readHosts(import.meta.env.TORVANE_UPDATE_HOSTS)
const NOTES_NAMES = ['release_notes', 'changelog', 'change_log', 'description', 'content']

export async function fetchUpdateInfo(platform: UpdatePlatform, current: AppVersion): Promise<UpdateAnswer> {
  if (!envConfig.baseURL) return null
  const answer = await fetchCheckUpdate(platform, current)
  if (answer !== null) return answer
  for (const path of UPDATE_FALLBACK_ENDPOINTS) {
    const found = parseUpdateInfo(await requestUpdateJson(path), platform)
    if (found !== null) return found
  }
  return null
}

export async function fetchCheckUpdate(
  platform: UpdatePlatform,
  { versionCode }: AppVersion,
): Promise<UpdateAnswer> {
  const answer = fieldsOf(await askForUpdate(platform, versionCode))
  if (!hasValue(answer.value('has_update'))) return null
  if (!answer.flag('has_update')) return false
  const info = readUpdate(answer, platform)
  // If the service names no code, it means that its version is the next one.
  return info && { ...info, versionCode: info.versionCode || (versionCode > 0 ? versionCode + 1 : 0) }
}

/** The newest version that the service has for a platform, with a "v" before it; empty if it doesn't say. */
export async function fetchLatestVersionLabel(platform: UpdatePlatform): Promise<string> {
  const version = fieldsOf(await askForUpdate(platform, 0)).line('version', 'version_name')
  return version && `v${stripVersionPrefix(version)}`
}

async function askForUpdate(platform: UpdatePlatform, versionCode: number): Promise<unknown> {
  const body = await requestUpdateJson(
    `/api/v1/app/check-update?current_version_code=${versionCode}&platform=${platform}`,
  )
  if (!isPlainObject(body) || !['undefined', '0', '200', '20000'].includes(String(body.code))) return null
  return 'has_update' in body || 'hasUpdate' in body ? body : body.data
}

/** Reads the answers of the other addresses: one record, or one per platform. */
export function parseUpdateInfo(body: unknown, platform: UpdatePlatform): UpdateAnswer {
  if (!isPlainObject(body)) return null
  const reply = [body.data, body.result].find(isPlainObject) ?? body
  const record = { ...reply, ...pickPlatform(reply, platform) }
  if (saysNoUpdate(reply) || saysNoUpdate(record)) return false
  return readUpdate(fieldsOf(record), platform)
}

function pickPlatform(reply: Record<string, unknown>, platform: UpdatePlatform): object | undefined {
  const named = [reply, reply.platforms, reply.app].map((place) => isPlainObject(place) && place[platform])
  const listed = [reply.list, reply.items, reply.records]
    .flat()
    .filter((row) => fieldsOf(row).line('platform', 'os', 'client').toLowerCase() === platform)
  return [...named, ...listed].find(isPlainObject)
}

function saysNoUpdate(record: Record<string, unknown>): boolean {
  const key = NO_UPDATE_KEYS.find((name) => Object.hasOwn(record, name))
  return key !== undefined && !readFlag(record[key])
}

function readUpdate(record: ReturnType<typeof fieldsOf>, platform: UpdatePlatform): UpdateInfo | null {
  const version = record.line('version', 'version_name', 'latest_version')
  const downloadUrl = resolveDownloadUrl(record.line(...URL_NAMES, ...PAGE_NAMES))
  if (!version || !downloadUrl) return null
  const notes = readNotes(record.value(...NOTES_NAMES))
  const kind = record.line('file_type', 'package_type', 'type')
  const page = resolveDownloadUrl(record.line(...PAGE_NAMES))
  return {
    title:
      record.line('title', 'name') ||
      $tr('utils_appupdate_utils_text17', { version: stripVersionPrefix(version) }),
    version,
    versionCode: record.number('version_code', 'build_number', 'build') ?? 0,
    notes: htmlToPlainText(notes) || $tr('mine_about_app_pages_text6'),
    notesRichText: notes,
    downloadUrl,
    pageUrl:
      [page, downloadUrl].find((url) => url && readKind(url, url === page ? '' : kind) === 'url') ?? '',
    fileType: resolvePackageType(downloadUrl, platform, kind),
    sha256: record.line('sha256').toLowerCase(),
    force: record.flag('force', 'force_update', 'is_force'),
    platform,
  }
}

function readNotes(value: unknown): string {
  const lines = Array.isArray(value) ? value : [value]
  return lines
    .map((line) => String(line ?? '').trim())
    .filter(Boolean)
    .join('\n')
}

/** If a package doesn't fit the phone, only its page is useful. */
export function resolvePackageType(url: string, platform: UpdatePlatform, named = ''): PackageKind {
  const kind = readKind(url, named)
  return kind === (platform === 'ios' ? 'apk' : 'ipa') ? 'url' : kind
}

function readKind(url: string, named: string): PackageKind {
  const ending = /\.(wgtu|wgt|apk|ipa)$/.exec(url.split('?', 1)[0]!.toLowerCase())?.[1]
  const kind = /^(wgtu|wgt|apk|ipa)$/i.test(named) ? named.toLowerCase() : ending
  return isStoreLink(url) || !kind ? 'url' : (kind as PackageKind)
}

/** Packages must come over https, from the service's own host or one that the build names. */
export function isPackageSource(url: string): boolean {
  if (!URL.canParse(url)) return false
  const { protocol, hostname } = new URL(url)
  const own = URL.canParse(envConfig.baseURL) ? new URL(envConfig.baseURL).hostname : ''
  return protocol === 'https:' && [own, ...PACKAGE_HOSTS].includes(hostname)
}

const isStoreLink = (url: string) =>
  /^(itms-(apps|appss|services):|https?:\/\/(apps|itunes)\.apple\.com\/)/i.test(url)

export function resolveDownloadUrl(text: string): string {
  if (!text || /^(https?|file|itms-services|itms-apps|market):\/\//i.test(text)) return text
  if (text.startsWith('//')) return `https:${text}`
  return `${envConfig.baseURL}/${text.replace(/^\//, '')}`
}

export const stripVersionPrefix = (version: string) => version.replace(/^v/i, '')

const TO_TEXT: [RegExp, string][] = [
  [/<br\s*\/?>/gi, '\n'],
  [/<\/(p|div|section|article|li|tr|h[1-6])\s*>/gi, '\n'],
  [/<li(\s[^>]*)?>/gi, '• '],
  [/<\/?[a-z][^>]*>/gi, ' '],
  [/&nbsp;/gi, ' '],
  [/&lt;/gi, '<'],
  [/&gt;/gi, '>'],
  [/&quot;/gi, '"'],
  [/&#39;/g, "'"],
  [/&amp;/gi, '&'],
  [/[ \t]*\n[ \t]*/g, '\n'],
  [/\n{3,}/g, '\n\n'],
  [/[ \t]{2,}/g, ' '],
]

/** For a dialog that shows only text: lines and list items stay recognisable. */
export function htmlToPlainText(html: string): string {
  return TO_TEXT.reduce((text, [mark, plain]) => text.replace(mark, plain), html).trim()
}

/** Doesn't use the app's client: it needs no login, and stays silent whatever happens. */
async function requestUpdateJson(path: string): Promise<unknown> {
  try {
    const reply = await fetch(envConfig.baseURL + path, {
      headers: { Accept: 'application/json', ...buildCommonHeaders() },
      signal: AbortSignal.timeout(60_000),
    })
    return reply.ok ? await reply.json() : null
  } catch {
    return null
  }
}
