import { storeForUser } from '@/session/userState'
import { isPlainObject } from '@/api/reply'
import { storage } from '@/platform/storage'
import { textHash } from './aiCache'
import type { AiStrategyDraft } from './aiDraft'

/**
 * Drafts on their way to the page where they are set up. Its address only names one: anybody can write an address, and
 * settings for trades with real money come from the app's own pages alone.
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

/** The name of the draft; the same draft has the same one. */
export function handOver(draft: AiStrategyDraft): string {
  const key = textHash(JSON.stringify(draft)).toString(36)
  const others = kept().filter((other) => other.key !== key)
  storeForUser(KEY, [{ key, draft }, ...others].slice(0, MOST))
  return key
}

export const handedDraft = (key: string | undefined): AiStrategyDraft | null =>
  kept().find((handed) => handed.key === key)?.draft ?? null
