import { storeForUser } from '@/session/userState'
import { exchangeApi } from '@/api/exchange'
import { BusinessError, failureText } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import { isWebLink } from '@/platform/links'
import { steadyNow } from '@/platform/steadyClock'
import { storage } from '@/platform/storage'
import { drawQrCode } from '@/ui/qrCode'

/** A QR code for one login at WEEX, which binds the user's account. */
export interface LoginCode {
  key: string
  /** The address of its picture. */
  image: string
  /** Opens the same login on this phone; empty if the service has sent a picture. */
  link: string
}

/** How far the user is with a code. */
export type LoginStage = 'waiting' | 'scanned' | 'confirmed'

export interface LoginReport {
  /** Null if the reply doesn't say. */
  stage: LoginStage | null
  loginName: string
  uid: string
}

const PICTURE = /^data:image\/|\.(png|jpe?g|svg|webp)([?#]|$)/i

export async function requestLoginCode(): Promise<LoginCode> {
  const field = fieldsOf(unwrapData(await exchangeApi.createWeexQrCode()))
  const key = field.id('qr_key')
  const content = field.line('qr_url')
  if (!key || !content) throw new Error('the reply has no code')
  if (PICTURE.test(content)) return { key, image: content, link: '' }
  return { key, image: drawQrCode(content), link: isWebLink(content) ? content : '' }
}

const KEPT = 'weex_login_code'

/** The phone may close this app while the user is in the exchange's. */
export function keepLoginCode(code: LoginCode | null, validUntil: number): void {
  if (code) storeForUser(KEPT, { ...code, validUntil })
  else storage.remove(KEPT)
}

export function readKeptCode(): { code: LoginCode; validUntil: number } | null {
  const field = fieldsOf(storage.get(KEPT))
  const validUntil = field.number('validUntil') ?? 0
  const code = { key: field.id('key'), image: field.line('image'), link: field.line('link') }
  return code.key && steadyNow() < validUntil ? { code, validUntil } : null
}

export async function fetchLoginReport(key: string): Promise<LoginReport> {
  const field = fieldsOf(unwrapData(await exchangeApi.pollWeexQrCodeStatus({ qr_key: key })))
  return { stage: readStage(), loginName: field.line('login_name'), uid: field.id('exchange_uid') }

  function readStage(): LoginStage | null {
    const status = field.number('qr_status')
    if (field.flag('is_logged_in') || (status ?? 0) >= 3) return 'confirmed'
    return status === null ? null : status === 2 ? 'scanned' : 'waiting'
  }
}

/** WEEX couldn't be reached just now. */
const BUSY = 10002

/** Why the service refuses a login for good, in its own words; empty for a failure that may pass. */
export function refusalOf(error: unknown): string {
  if (!(error instanceof BusinessError)) return ''
  const code = Number(error.code ?? Number.NaN)
  return Number.isFinite(code) && code !== BUSY ? failureText(error) : ''
}
