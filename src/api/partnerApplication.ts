/*
 * Sends a partner application, for which a login is optional, and reads the user's own, which asks
 * for one. `FIELDS` supplies the names for both the type and the body.
 */
import { client } from './client'
import { bodyOf } from './fields'

/**
 * `as const` keeps the names as literals; without it, `PartnerApplication` would accept any key.
 */
const FIELDS = [
  'applicant_type',
  'intent',
  'registered',
  'user_uid',
  'name',
  'phone',
  'contact_platform',
  'contact_value',
  'email',
  'promo_resources',
  'reach_scale',
  'social_proof',
  'cooperation_types',
  'cooperation_note',
  'personal_interests',
  'source_channel',
  'referrer_info',
  'agreed_terms',
] as const

export type PartnerApplication = Partial<
  Record<(typeof FIELDS)[number], string | readonly string[] | boolean | null>
>

export const partnerApplicationApi = {
  create: (application: PartnerApplication) =>
    client.post('/api/v1/partner-applications/', bodyOf(application, FIELDS), {
      auth: 'optional',
    }),
  getMine: () => client.get('/api/v1/partner-applications/mine', { auth: true }),
}
