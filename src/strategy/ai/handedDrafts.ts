import { isPlainObject } from '@/api/reply'
import { pageUrl } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { storeForUser } from '@/session/userState'
import type { StrategyCard } from '@/strategy/record/card'
import { textHash } from './aiCache'
import type { AiStrategyDraft } from './aiDraft'

/**
 * Drafts on their way to the page where they are set up. The address only names the draft. Anybody can write an
 * address, but settings for trades with real money may only come from the app's own pages.
 */
interface HandedDraft {
  key: string
  draft: AiStrategyDraft
}

const KEY = 'strategy-drafts'
const MOST = 10

const kept = () => {
  const drafts = storage.get(KEY)
  return (Array.isArray(drafts) ? drafts : []).filter(isPlainObject) as unknown as HandedDraft[]
}

/** Returns the draft's name. The same draft always gets the same one. */
export function handOver(draft: AiStrategyDraft): string {
  const key = textHash(JSON.stringify(draft)).toString(36)
  const others = kept().filter((other) => other.key !== key)
  storeForUser(KEY, [{ key, draft }, ...others].slice(0, MOST))
  return key
}

export const handedDraft = (key: string | undefined): AiStrategyDraft | null =>
  kept().find((handed) => handed.key === key)?.draft ?? null

/** The page where a draft is set up by hand. */
export const buildDraftUrl = (draft: AiStrategyDraft) =>
  pageUrl('/pages/strategy/create-strategy', { name: draft.name, draft: handOver(draft) })

/** The whole draft of a card: `aiCard.ts` gives it to each card that it makes from one. */
export const draftOfCard = ({ _syntheticDraft }: StrategyCard) =>
  _syntheticDraft as AiStrategyDraft | undefined
