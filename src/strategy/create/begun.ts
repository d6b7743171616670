import { formDraft } from '@/session/formDraft'
import type { AiProposal, AiWish } from './aiProposal'

/** The user's new strategy is a proposal of the AI, or a copy of another one. */
export type Way = 'ai' | 'copy'

interface Begun {
  wish: AiWish
  proposal: AiProposal | null
  /** Null until the user has typed one. */
  names: Record<Way, string | null>
  /** What the wizard was last opened with. */
  handed: Record<Way, { subject: string; name: string } | null>
}

const nothing = (): Begun => ({
  wish: { symbol: 'BTCUSDT', direction: 'long', period: '1h', extra: '' },
  proposal: null,
  names: { ai: null, copy: null },
  handed: { ai: null, copy: null },
})

/** What the user has begun under "Create". It stays until there is a strategy. */
export const { typed: begun } = formDraft('/pages/strategy/personal-strategy', nothing, '')

/** In ms. After that, the market has moved on. */
const LASTS = 86_400_000

/** Call it whenever the user comes back to what he has begun: the app may have been open for days. */
export function forgetOldProposal(): void {
  if (begun.proposal && Date.now() - begun.proposal.at > LASTS) begun.proposal = begun.names.ai = null
}

/** The wizard has created the strategy. */
export function forgetBegun(subject: string): void {
  for (const way of ['ai', 'copy'] as const) {
    if (begun.handed[way]?.subject !== subject) continue
    begun.names[way] = begun.handed[way] = null
    if (way === 'ai') begun.proposal = null
  }
}
