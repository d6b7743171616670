import { useLogin } from '@/account/login'
import {
  fetchSurveyStatus,
  nextSurveyStage,
  openSurveyQuestion,
  type SurveyOrigin,
  type SurveyStartContext,
  type SurveyStatus,
} from '@/account/survey'
import { openLoginOnWay } from '@/account/wayBack'
import { getTradableBalance, missingFunds, type WeexBalance } from '@/account/weexBalance'
import { getExchangeStatus } from '@/account/weexConnection'
import { goToWeexAccount, goToWeexLogin } from '@/account/weexLogin'
import { getToken } from '@/api/session'
import { confirm, toast, type ConfirmOptions } from '@/platform/dialogs'
import { open, pages } from '@/platform/pages'

/**
 * What must be in order before the app does anything with the user's futures account. Each gate tells users what is
 * missing or takes them there: after a false, the caller just stops and says nothing more.
 */
export function requireLogin(): boolean {
  if (getToken()) return true
  toast('utils_request_utils_text2')
  void openLoginOnWay()
  return false
}

/** If nobody knows, the user isn't held up. */
export async function hasSeenGuide(): Promise<boolean> {
  if (!getToken()) return true
  const { profile, refreshProfile } = useLogin()
  const current = 'strategy_guide_completed' in profile ? profile : await refreshProfile()
  return current.strategy_guide_completed !== false
}

/** Shows the guide to users who haven't seen it yet. Returns whether they may go on. */
export async function ensureStrategyGuide(asked = hasSeenGuide()): Promise<boolean> {
  if (await asked) return true
  void openStrategyGuide()
  return false
}

export const openStrategyGuide = () => open('/pages/strategy/guide')

interface ExchangeQuestion extends Pick<ConfirmOptions, 'title' | 'content' | 'cancelText'> {
  onCancel?: () => void
}

/**
 * Whether a WEEX account is bound and responds. Users without one get a question, which by default is about using a
 * strategy. If WEEX has ended the authorisation, they are told that instead.
 */
export async function ensureExchangeConnected({
  title = 'utils_exchangegate_utils_text1',
  content,
  cancelText,
  onCancel,
}: ExchangeQuestion = {}): Promise<boolean> {
  if (!requireLogin()) return false
  const status = await getExchangeStatus()
  if (status === 'connected') return true
  // A message has already told the user.
  if (status === 'unknown') return false
  const isExpired = status === 'expired'
  const isForStrategy = !content
  const question = isExpired
    ? { title: 'mine_index_pages_text58', content: 'weex_ended', confirmText: 'mine_index_pages_text63' }
    : {
        title,
        content: content ?? 'utils_exchangegate_utils_text2',
        confirmText: 'utils_exchangegate_utils_text3',
      }
  const goThere = isExpired ? goToWeexLogin : goToWeexAccount
  if (!(await goThere({ stays: isForStrategy, question: { ...question, cancelText } }))) onCancel?.()
  return false
}

/**
 * Whether the risk assessment allows a start. After the assessment, the user can continue with this strategy. Like the
 * balance below, the `status` may have been asked for before.
 */
export const ensureSurveyForStart = (
  strategy?: Partial<SurveyStartContext>,
  status?: Promise<SurveyStatus | null>,
) => passSurvey('canStartStrategy', 'survey_gate_pages_text2', 'start_strategy', strategy, status)

/** For the AI, which needs a complete assessment. After it, the user returns to this page. */
export const ensureSurveyCompleted = () =>
  passSurvey('isCompleted', 'survey_gate_pages_text4', 'ask_ai', thisPage())

/** The same for binding an account. */
export const ensureSurveyForBindWeex = () =>
  passSurvey('canBindWeex', 'survey_gate_pages_text3', 'bind_weex', thisPage())

const thisPage = () => ({ page: pages.value.at(-1)?.path })

/** If the status can't be read, the user may go on: the service decides. */
async function passSurvey(
  leave: keyof SurveyStatus,
  content: string,
  origin: SurveyOrigin,
  waiting?: Partial<SurveyStartContext>,
  asked = fetchSurveyStatus(),
): Promise<boolean> {
  const status = await asked
  if (!status || status[leave]) return true
  const agreed = await confirm({
    title: 'survey_gate_pages_text1',
    content,
    confirmText: 'strategy_index_pages_text118',
    cancelText: 'strategy_index_pages_text119',
  })
  if (agreed) await openSurveyQuestion(nextSurveyStage(status), origin, waiting)
  return false
}

/** Whether there is USDT to trade with. If the balance can't be read, the user may go on. */
export async function ensureTradableBalance(
  asked: Promise<WeexBalance | null> = getTradableBalance(),
): Promise<boolean> {
  const balance = await asked.catch(() => null)
  if (!balance || balance.available > 0) return true
  const notice = missingFunds(balance)
  await confirm({
    title: `strategy.detail.balanceBlock.${notice}Title`,
    content: `strategy.detail.balanceBlock.${notice}Content`,
    confirmText: 'strategy.detail.balanceBlock.ok',
    showCancel: false,
  })
  return false
}
