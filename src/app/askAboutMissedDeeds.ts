import { showFailure } from '@/api/failure'
import { currentSession } from '@/api/session'
import { $tr } from '@/locale'
import { confirm, type ConfirmOptions } from '@/platform/dialogs'
import type { Venue } from '@/session/venue'
import { keepMissedDeed, takeMissedDeeds, type MissedDeed } from '@/strategy/own/missedDeeds'
import { whileBusy, type UrgentDeed } from '@/strategy/record/busyCards'

const QUESTIONS: Record<UrgentDeed, Required<Pick<ConfirmOptions, 'title' | 'content' | 'confirmText'>>> = {
  pause: { title: 'missed_pause_title', content: 'missed_pause', confirmText: 'strategy_index_pages_text15' },
  close: {
    title: 'missed_close_title',
    content: 'missed_close',
    confirmText: 'strategy_close_positions_button',
  },
}

const DO: Record<Venue, (missed: MissedDeed) => Promise<unknown>> = {
  async weex({ deed, ...strategy }) {
    const { ownStrategy } = await import('@/strategy/own/ownStrategy')
    await whileBusy(strategy, () => ownStrategy[deed](strategy), deed)
  },
  async bitget({ deed, id }) {
    const [{ fetchInstance }, { runInstanceAction }] = await Promise.all([
      import('@/bitget/instances/instance'),
      import('@/bitget/instances/instanceActions'),
    ])
    const instance = await fetchInstance(id)
    if (instance) await runInstanceAction(deed === 'pause' ? 'pause' : 'closePositions', instance)
  },
}

/** Users who wanted to pause a strategy when their login ran out believe that it is paused. */
export async function askAboutMissedDeeds(): Promise<void> {
  const session = currentSession()
  for (const missed of takeMissedDeeds()) {
    const question = QUESTIONS[missed.deed]
    const content = $tr(question.content, { title: missed.title })
    const agreed = await confirm({ ...question, content })
    if (session !== currentSession()) return
    if (agreed) void DO[missed.venue](missed).catch(showFailure)
    // The login may have run out again, which closes the question.
    else keepMissedDeed(missed)
  }
}
