import { shallowRef } from 'vue'
import { requireLogin } from '@/account/gates'
import { trackClick } from '@/api/analytics'
import { strategyApi } from '@/api/strategy'
import { toast } from '@/platform/dialogs'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/card/card'
import { findStrategyRecord } from '@/strategy/card/record'
import { provideStrategyActions } from '@/strategy/card/useStrategyActions'
import { usePopupAnswer } from '@/ui/usePopupAnswer'
import type { CampaignStrategy } from './campaignStrategies'
import { readEligibility } from './eligibility'
import type { FirstRun } from './useFirstRun'

/** Starts the campaign's strategies, for its page. */
export function useCampaignStart({ campaign, join }: Pick<FirstRun, 'campaign' | 'join'>) {
  const { startStrategy } = provideStrategyActions()
  const question = usePopupAnswer<'join' | 'skip'>()
  /** The strategy that is being started. */
  const starting = shallowRef<CampaignStrategy | null>(null)

  /** A start costs whoever hasn't joined the right to do so: he chooses. */
  async function passJoining(): Promise<boolean> {
    const known = campaign.value
    if (!known || known.enrolled || !readEligibility(known).mayJoin) return true
    const answer = await question.ask()
    if (answer !== 'join') return answer === 'skip'
    if (!(await join())) return false
    toast('campaign_joined_toast', { icon: 'success' })
    return true
  }

  async function start(strategy: CampaignStrategy): Promise<void> {
    if (starting.value || !requireLogin()) return
    starting.value = strategy
    try {
      if (!(await passJoining())) return
      const { id } = strategy
      trackClick('campaign_strategy_start', { campaign_code: campaign.value?.code, strategy_id: id })
      const card = await fetchCard(id).catch(() => null)
      if (card) await startStrategy(card)
      else toast('campaign_start_prepare_failed')
    } finally {
      starting.value = null
    }
  }

  return { question, starting, start }
}

/** The campaign's own rows lack what tells the risk. */
async function fetchCard(id: string): Promise<StrategyCard | null> {
  const row = findStrategyRecord(await strategyApi.getDetail(id))
  return row ? { ...normalizeStrategyCard(row), id } : null
}
