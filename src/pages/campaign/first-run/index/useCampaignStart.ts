import { shallowRef } from 'vue'
import { requireLogin } from '@/account/gates'
import { trackClick } from '@/api/analytics'
import { toast } from '@/platform/dialogs'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/record/card'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { findStrategyRecord } from '@/strategy/record/record'
import { provideStrategyActions } from '@/strategy/start/useStrategyActions'

/** Starts the campaign's strategies from its page. */
export function useCampaignStart(code: () => string | undefined) {
  const { startStrategy } = provideStrategyActions()
  /** The id of the one that is being started. */
  const starting = shallowRef('')

  async function start(id: string): Promise<void> {
    if (starting.value || !requireLogin()) return
    trackClick('campaign_strategy_start', { campaign_code: code(), strategy_id: id })
    starting.value = id
    try {
      const card = await fetchCard(id).catch(() => null)
      if (card) await startStrategy(card)
      else toast('campaign_start_prepare_failed')
    } finally {
      starting.value = ''
    }
  }

  return { starting, start }
}

/** The campaign's own rows don't say how risky a strategy is. */
async function fetchCard(id: string): Promise<StrategyCard | null> {
  const row = findStrategyRecord(await fetchStrategy(id))
  return row ? { ...normalizeStrategyCard(row), id } : null
}
