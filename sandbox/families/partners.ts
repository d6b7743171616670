/*
 * Takes applications for partnership and lists those a user has sent. apply passes the body to
 * complaintAbout, which returns the first problem or null, and stores it only when there is none.
 * Applications live in one list per world, newest first; those sent without signing in carry a
 * null userId and so appear in nobody's list.
 */
import { Refusal, type Call, type Fields, type Text } from '../call.ts'
import { textOf } from '../fields.ts'
import { get, post } from '../router.ts'
import { worldState } from '../world.ts'

interface Application extends Fields {
  id: string
  userId: string | null
}

const applications = worldState<Application[]>(() => [])

const PROMOTERS = ['promoter', 'team', 'kol']
const TYPES = [...PROMOTERS, 'personal', 'other']
const PLATFORMS = ['wechat', 'telegram', 'qq']

const INCOMPLETE: Text = ['请完整填写申请信息', 'Please fill in the whole form']

/** Required texts, with the most letters that each may have. */
const TEXTS = { intent: 64, name: 64, phone: 32, contact_value: 128, email: 128, source_channel: 64 }

const hasChoice = (value: unknown) => Array.isArray(value) && value.length > 0

/** What is wrong with an application. */
function complaintAbout(body: Fields): Text | null {
  const isPromoter = PROMOTERS.includes(textOf(body, 'applicant_type'))
  // A user_uid is required only from those who say they are registered, and the promotion details
  // only from the promoter types.
  const isComplete =
    TYPES.includes(textOf(body, 'applicant_type')) &&
    PLATFORMS.includes(textOf(body, 'contact_platform')) &&
    Object.keys(TEXTS).every((name) => textOf(body, name)) &&
    typeof body.registered === 'boolean' &&
    (!body.registered || textOf(body, 'user_uid') !== '') &&
    (!isPromoter ||
      (hasChoice(body.promo_resources) && hasChoice(body.cooperation_types) && textOf(body, 'reach_scale')))
  if (!isComplete) return INCOMPLETE
  // The limits are inclusive: a name of 64 characters passes and one of 65 does not. The first
  // field over its limit is the one reported.
  const long = Object.entries(TEXTS).find(([name, most]) => textOf(body, name).length > most)
  if (long) return ['内容过长', `${long[0]} is too long`]
  // The number needs a digit first, after an optional plus, and at least one more character. "+1
  // (23) 45" passes, "(23) 45" does not.
  if (!/^\+?\d[\d\s()-]+$/.test(textOf(body, 'phone')))
    return ['电话号码格式不正确', 'The phone number is invalid']
  if (!/^\S+@\S+\.\S+$/.test(textOf(body, 'email'))) return ['邮箱格式不正确', 'The email address is invalid']
  return body.agreed_terms === true ? null : ['请先同意合作条款', 'Please accept the terms first']
}

function apply(call: Call) {
  const complaint = complaintAbout(call.body)
  if (complaint) throw new Refusal(complaint)
  const all = applications(call.world)
  // The body is spread first so that the id, owner, status and time set here win over fields of
  // the same name in it.
  const made = {
    ...call.body,
    id: String(all.length + 1),
    userId: call.visitor?.id ?? null,
    status: 'pending',
    created_at: new Date().toISOString(),
  }
  all.unshift(made)
  return made
}

export const partnerCalls = [
  post('/api/v1/partner-applications/', 'optional', apply),
  get('/api/v1/partner-applications/mine', 'required', (call) => ({
    items: applications(call.world).filter((it) => it.userId === call.user.id),
  })),
]
