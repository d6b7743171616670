import { toast } from '@/platform/dialogs'
import { open, pageUrl } from '@/platform/pages'
import type { PageUrl } from '@/platform/pageTable'
import { belongsToUser } from '@/session/userState'
import type { StrategyCard } from '@/strategy/record/card'
import { pickKnownRunStatus } from '@/strategy/record/runStatus'

interface DetailOptions {
  /** The status that the opening screen knows. It shows until the service has answered. */
  userRunStatus?: unknown
  /** Where the user comes from, such as "ai_recommend". */
  from?: string
}

export function buildStrategyDetailUrl(id: unknown, { userRunStatus, from }: DetailOptions = {}): PageUrl {
  const path = '/pages/strategy/detail'
  const strategyId = String(id ?? '').trim()
  if (!strategyId) return path
  const query = { id: strategyId, userRunStatus: pickKnownRunStatus(userRunStatus), from: from?.trim() }
  return pageUrl(path, query)
}

let tapped: StrategyCard | undefined
belongsToUser(() => (tapped = undefined))

/** The data of the card that was tapped. It shows until the service has answered. */
export const tappedCard = (id: string) => (tapped?.id === id ? tapped : undefined)

let opening = false

/** Taps on other cards are ignored until the page has opened. */
export async function openDetailOnce(url: PageUrl): Promise<void> {
  if (opening) return
  opening = true
  try {
    await open(url)
  } finally {
    opening = false
  }
}

export const openStrategyDetail = (id: string, options?: DetailOptions) =>
  id.trim() ? openDetailOnce(buildStrategyDetailUrl(id, options)) : Promise.resolve()

/** Opens the page of a card's strategy. */
export function openCardDetail(card: StrategyCard) {
  if (!card.id.trim()) return toast('index_assistant_pages_text88')
  tapped = card
  return openStrategyDetail(card.id, { userRunStatus: card.userRunStatus })
}

/** Opens the page of one of the user's own strategies: its earnings, its settings, and what can be done with it. */
export async function openOwnStrategy(card: StrategyCard) {
  if (!card.id.trim()) return
  tapped = card
  await openDetailOnce(pageUrl('/pages/strategy/my-strategy-detail', { id: card.id }))
}
