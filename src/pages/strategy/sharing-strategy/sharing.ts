import { fieldsOf } from '@/api/fields'
import { sendOrFind } from '@/api/lostAnswer'
import { unwrapData } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/record/card'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { findStrategyRecord } from '@/strategy/record/record'
import { normalizeStrategyForm } from '@/strategy/settings/form'

const ACCESS = ['public_free', 'public_invite'] as const
const STATUSES = ['pending', 'published'] as const

/** Who may use the strategy: everybody, or everybody with a code. */
export type Access = (typeof ACCESS)[number]

/** Whether and how a strategy is shared. */
export interface Sharing {
  card: StrategyCard
  /** As its author has written it. */
  description: string
  hasPineSource: boolean
  /** Undefined while it is private. */
  access?: Access
  /** Undefined until it has been submitted. */
  status?: (typeof STATUSES)[number]
}

export async function fetchSharing(id: string): Promise<Sharing | undefined> {
  const row = findStrategyRecord(await fetchStrategy(id))
  if (!row) return undefined
  const field = fieldsOf(row)
  const access = ACCESS.find((access) => access === field.line('marketplace_access'))
  return {
    card: normalizeStrategyCard(row),
    description: normalizeStrategyForm(row).description,
    hasPineSource: field.line('pine_source') !== '',
    access,
    status: readStatus(field.line('marketplace_status'), access !== undefined),
  }
}

/** How a strategy is shared that has been submitted. */
export type Submitted = Pick<Sharing, 'access' | 'status'>

/**
 * Submits the strategy. Unless the service says otherwise, it then waits for its review. If it has been submitted
 * already, at an earlier tap or on another phone, it stays as it is.
 */
export async function publish(id: string, access: Access): Promise<Submitted> {
  const send = async (): Promise<Submitted> => {
    const reply = await strategyApi.strategyPublish(access, id)
    const status = fieldsOf(unwrapData(reply)).line('status')
    return { access, status: status === 'published' ? status : 'pending' }
  }
  return (await findSubmitted(id)) ?? sendOrFind<Submitted>(send, () => findSubmitted(id))
}

async function findSubmitted(id: string): Promise<Submitted | null> {
  const sharing = await fetchSharing(id)
  if (!sharing) throw new Error('no record of the strategy')
  return sharing.status ? sharing : null
}

/** After one of these, the author can submit it again. */
const ENDED = /draft|none|private|reject|refus|declin|withdr|cancel|unpublish|unlist|remov|offline/i
const IN_REVIEW = /review|audit|submit/i

/** A review may have steps that the app doesn't know, such as "reviewing". */
function readStatus(text: string, isOffered: boolean): Sharing['status'] {
  const known = STATUSES.find((status) => status === text)
  if (known || !text || ENDED.test(text)) return known
  return isOffered || IN_REVIEW.test(text) ? 'pending' : undefined
}
