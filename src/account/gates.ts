import { useCounterStore } from '@/account/login'
import {
  fetchSurveyStatus,
  nextSurveyStage,
  openSurveyQuestion,
  type SurveyStartContext,
  type SurveyStatus,
} from '@/account/survey'
import { openLoginOnWay } from '@/account/wayBack'
import { getWeexUsdtBalance } from '@/account/weexBalance'
import { getExchangeStatus } from '@/account/weexConnection'
import { goToWeexLogin } from '@/account/weexLogin'
import { getToken } from '@/api/session'
import { confirm, toast, type ConfirmOptions } from '@/platform/dialogs'
import { open, switchTab } from '@/platform/pages'

/**
 * What must be in order before the app acts on the user's futures account. Each gate tells the user itself what
 * is missing, or leads there: whoever gets a false stops and says nothing more. A start passes them in the order
 * in which they stand here, and at last `confirmLeverageConflict`.
 */
export function requireLogin(): boolean {
  if (getToken()) return true
  toast('utils_request_utils_text2')
  void openLoginOnWay()
  return false
}

/** Opens the guide for a user who has not seen it yet, and says whether he may go on. */
export async function ensureStrategyGuide(): Promise<boolean> {
  if (!getToken()) return true
  const { userInfor, refreshProfile } = useCounterStore()
  const profile = 'strategy_guide_completed' in userInfor ? userInfor : await refreshProfile()
  if (profile.strategy_guide_completed !== false) return true
  void openStrategyGuide()
  return false
}

export const openStrategyGuide = () => open('/pages/strategy/guide')

interface ExchangeQuestion extends Pick<ConfirmOptions, 'title' | 'content' | 'cancelText'> {
  onCancel?: () => void
}

/**
 * A WEEX account is bound and answers. The question is for a user without one; by default it speaks of a start. Where
 * WEEX has ended the authorisation, that is what the user is told.
 */
export async function ensureExchangeConnected({
  title = 'utils_exchangegate_utils_text1',
  content = 'utils_exchangegate_utils_text2',
  cancelText,
  onCancel,
}: ExchangeQuestion = {}): Promise<boolean> {
  if (!requireLogin()) return false
  const status = await getExchangeStatus()
  if (status === 'connected') return true
  // The user has been told.
  if (status === 'unknown') return false
  const isExpired = status === 'expired'
  const agreed = await confirm(
    isExpired
      ? {
          title: 'mine_index_pages_text58',
          content: 'weex_ended',
          confirmText: 'mine_index_pages_text63',
          cancelText,
        }
      : { title, content, confirmText: 'utils_exchangegate_utils_text3', cancelText },
  )
  if (agreed) await (isExpired ? goToWeexLogin() : goToProfileTab())
  else onCancel?.()
  return false
}

/** Where an account is bound. */
const goToProfileTab = () => switchTab('/pages/mine/index')

/** The risk assessment allows a start. Afterwards it can be taken up again with this strategy. */
export const ensureSurveyForStart = (strategy?: Partial<SurveyStartContext>) =>
  passSurvey('canStartStrategy', 'survey_gate_pages_text2', 'start_strategy', strategy)

/** The assessment is complete, as the AI needs it. */
export const ensureSurveyCompleted = () =>
  passSurvey('isCompleted', 'survey_gate_pages_text4', 'start_strategy')

export const ensureSurveyForBindWeex = () => passSurvey('canBindWeex', 'survey_gate_pages_text3', 'bind_weex')

/** When the status can't be read the user may go on: the service decides. */
async function passSurvey(
  leave: keyof SurveyStatus,
  content: string,
  origin: 'start_strategy' | 'bind_weex',
  strategy?: Partial<SurveyStartContext>,
): Promise<boolean> {
  const status = await fetchSurveyStatus()
  if (!status || status[leave]) return true
  const agreed = await confirm({
    title: 'survey_gate_pages_text1',
    content,
    confirmText: 'strategy_index_pages_text118',
    cancelText: 'strategy_index_pages_text119',
  })
  if (agreed) await openSurveyQuestion(nextSurveyStage(status), origin, strategy)
  return false
}

/** There is USDT to trade with. When the balance can't be read the user may go on. */
export async function ensureTradableBalance(): Promise<boolean> {
  const known = await getWeexUsdtBalance().catch(() => null)
  if (known && known.available > 0) return true
  // Money may have come in a moment ago.
  const balance = await getWeexUsdtBalance({ forceRefresh: true }).catch(() => null)
  if (!balance || balance.available > 0) return true
  // The money lies in another wallet of the account, and has to be moved.
  const notice = (balance.total ?? 0) > 0 ? 'transfer' : 'deposit'
  await confirm({
    title: `strategy.detail.balanceBlock.${notice}Title`,
    content: `strategy.detail.balanceBlock.${notice}Content`,
    confirmText: 'strategy.detail.balanceBlock.ok',
    showCancel: false,
  })
  return false
}
