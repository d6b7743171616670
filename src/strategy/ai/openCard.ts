import { ensureExchangeConnected, requireLogin } from '@/account/gates'
import { openCardDetail, openDetailOnce, openStrategyDetail } from '@/strategy/card/detailPage'
import type { StrategyCard } from '@/strategy/record/card'
import { buildDraftUrl, draftOfCard } from './handedDrafts'

/**
 * Opens the strategy of a card. For a draft, that is the strategy made from it or, if there is none, the draft's
 * settings.
 */
export async function openStrategyCard(card: StrategyCard) {
  const draft = draftOfCard(card)
  if (!draft) return openCardDetail(card)
  const { usedStrategyId, runStatus } = draft
  if (!usedStrategyId) {
    if (await ensureExchangeConnected()) await openDetailOnce(buildDraftUrl(draft))
  } else if (requireLogin()) {
    await openStrategyDetail(usedStrategyId, { userRunStatus: runStatus })
  }
}
