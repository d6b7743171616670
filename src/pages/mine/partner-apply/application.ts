/*
 * Holds the rules of the partner application: its empty form, what each choice resets, what makes
 * a field wrong, and the body that is sent. The page edits one draft, applicationDraft, and
 * submitPartnerApplication builds the body from what was typed there. Validation is separate from
 * sending: the submit function doesn't run it, so callers must do so first.
 */
import { isEmail } from '@/account/email'
import { partnerApplicationApi, type PartnerApplication } from '@/api/partnerApplication'
import { readList } from '@/api/reply'
import { currentToken } from '@/api/session'
import { formDraft } from '@/session/formDraft'
import { holds } from '@/session/holds'
import { sendOnce } from '@/session/sendOnce'

/** The questions that depend on the kind of applicant. Choosing another kind clears them. */
const emptyAnswers = () => ({
  promo_resources: [] as string[],
  reach_scale: '',
  social_proof: '',
  cooperation_types: [] as string[],
  cooperation_note: '',
  personal_interests: [] as string[],
})

/**
 * A function, not a constant, so that each form gets lists of its own and changing one can't alter
 * another.
 */
export const emptyForm = () => ({
  applicant_type: '',
  intent: '',
  registered: '' as '' | 'yes' | 'no',
  user_uid: '',
  name: '',
  phone: '',
  contact_platform: '',
  contact_value: '',
  email: '',
  ...emptyAnswers(),
  source_channel: '',
  referrer_info: '',
  agreed_terms: false,
})

export type ApplicationForm = ReturnType<typeof emptyForm>

export const applicationDraft = formDraft(
  '/pages/mine/partner-apply',
  emptyForm,
  'mine_partner_apply_pages_text196',
)

/**
 * These kinds must answer the questions on resources, reach and cooperation, and their lists are
 * sent.
 */
export const isPromoter = (form: ApplicationForm) => ['promoter', 'team', 'kol'].includes(form.applicant_type)
export const isPersonal = (form: ApplicationForm) => form.applicant_type === 'personal'

export function chooseApplicantType(form: ApplicationForm, type: string): void {
  // Choosing the same kind again must not wipe the answers already given.
  if (type !== form.applicant_type) Object.assign(form, emptyAnswers(), { applicant_type: type })
}

export function chooseRegistered(form: ApplicationForm, answer: string): void {
  form.registered = answer === 'yes' ? 'yes' : 'no'
  // The field may still hold an ID typed earlier, which would otherwise be sent along with a "no".
  if (answer !== 'yes') form.user_uid = ''
}

/** A phone number from any country, as people write it. */
const PHONE = /^\+?\d[\d\s()-]{5,19}$/

/**
 * Any falsy value counts as missing, including a list length of 0: need(0, 193) gives
 * "mine_partner_apply_pages_text193".
 */
const need = (given: unknown, text: number) => (given ? '' : `mine_partner_apply_pages_text${text}`)

/** What is wrong with each field, in the order of the page, as text keys; "" if a field is fine. */
export function validatePartnerApplication(form: ApplicationForm) {
  // For other applicants the condition is already true, so these fields pass whatever they hold.
  const needOfPromoter = (given: unknown, text: number) => need(!isPromoter(form) || given, text)
  return {
    type: () => need(form.applicant_type, 180),
    intent: () => need(form.intent, 181),
    registered: () => need(form.registered, 182),
    uid: () => need(form.registered !== 'yes' || form.user_uid.trim(), 183),
    name: () => need(form.name.trim(), 184),
    // The first text that isn't empty wins: a blank number gives 185, and "12345" gets past that
    // but is too short, which gives 186.
    phone: () => need(form.phone.trim(), 185) || need(PHONE.test(form.phone.trim()), 186),
    platform: () => need(form.contact_platform, 187),
    contact: () => need(form.contact_value.trim(), 188),
    email: () => need(form.email.trim(), 189) || need(isEmail(form.email.trim()), 190),
    resources: () => needOfPromoter(form.promo_resources.length, 193),
    reach: () => needOfPromoter(form.reach_scale, 194),
    cooperation: () => needOfPromoter(form.cooperation_types.length, 195),
    source: () => need(form.source_channel, 191),
    terms: () => need(form.agreed_terms, 192),
  }
}

/** Lists are sent only for applicants who are asked for them. Empty texts are left out anyway. */
export function buildPartnerApplication(form: ApplicationForm): PartnerApplication {
  // The three lists are taken out here so that they get into the body only through the conditions
  // below.
  const { promo_resources, cooperation_types, personal_interests, ...others } = form
  const trimmed = Object.entries(others).map(([name, value]) => [
    name,
    typeof value === 'string' ? value.trim() : value,
  ])
  // Order matters: "registered" comes after the spread to replace the form's "yes" or "no" with a
  // boolean. Spreading false adds nothing, so a list that wasn't asked for is absent, not empty.
  return {
    ...Object.fromEntries(trimmed),
    registered: form.registered === 'yes',
    ...(isPromoter(form) && { promo_resources, cooperation_types }),
    ...(isPersonal(form) && { personal_interests }),
  }
}

export const submitPartnerApplication = () =>
  applicationDraft.send(() => {
    // Built once, so that the request, its identity in "what" and the search below all use the
    // same application.
    const application = buildPartnerApplication(applicationDraft.typed)
    const send = () => partnerApplicationApi.create(application)
    // Nobody can look up what a visitor has sent.
    if (!currentToken.value) return send()
    return sendOnce<unknown>({
      what: ['partner-application', application],
      send,
      // Looks among the user's own applications for one that holds these values; null says that
      // none was found.
      find: async () => {
        const sent = readList(await partnerApplicationApi.getMine())
        return sent.find((row) => holds(row, application)) ?? null
      },
    })
  })
