import { authApi } from '@/api/auth'
import { CallError } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { getShell } from '@/platform/shell'
import { CN_AREA_CODE, joinPhoneNumber } from './phone'

/** Where the service can reach a user. A phone number includes its country code. */
export type Contact = { phone: string } | { email: string }
export type CodePurpose = 'login' | 'register' | 'reset_password' | 'bind' | 'bind_email'

/**
 * Has a code sent by text message or e-mail. Rejects if none was sent; for a registration, the service has to say so
 * with a code of 0.
 */
export async function sendCode(contact: Contact, purpose: CodePurpose): Promise<void> {
  const form = { ...contact, scene: purpose }
  const reply = await ('phone' in contact ? authApi.sendSmsCode(form) : authApi.sendVerificationCode(form))
  const field = fieldsOf(reply)
  if (purpose === 'register' && field.value('code') !== 0) throw new CallError(field.text('msg'))
}

/** In ms. If the phone's own text-message service takes longer, ours sends the code. */
const SMS_PATIENCE = 8000

/** Sends a login code through the phone's own service if there is one, and through ours if that fails. */
export async function sendLoginCode(areaCode: string, phone: string): Promise<void> {
  const codes = areaCode === CN_AREA_CODE && getShell()?.smsCodes
  const isSent = codes && (await inTime(codes.getCode(phone)))
  if (!isSent) await sendCode({ phone: joinPhoneNumber(areaCode, phone) }, 'login')
}

function inTime(sent: Promise<void>): Promise<boolean> {
  const late = new Promise<boolean>((resolve) => setTimeout(resolve, SMS_PATIENCE, false))
  return Promise.race([sent.then(() => true).catch(() => false), late])
}
