import { Refusal, type Call, type Fields } from '../call.ts'
import { textOf } from '../fields.ts'
import { get, post } from '../router.ts'
import { worldState } from '../world.ts'

interface Application extends Fields {
  id: string
  userId: string | null
}

const applications = worldState<Application[]>(() => [])

function apply(call: Call) {
  for (const name of ['applicant_type', 'intent', 'name', 'contact_value']) {
    if (!textOf(call.body, name)) throw new Refusal(['请完整填写申请信息', 'Please fill in the whole form'])
  }
  if (call.body.agreed_terms !== true)
    throw new Refusal(['请先同意合作条款', 'Please accept the terms first'])
  const all = applications(call.world)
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
