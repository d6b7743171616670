/*
 * Asks the user about deeds on strategies that were missed, one question after another, and
 * carries out those that are agreed to. The deeds are taken from their store in one go;
 * `QUESTIONS` gives the wording for each kind and `DO` the way to carry it out at each venue. The
 * session is compared again after the waits, so that one user's deeds are never put to the next or
 * done in their name.
 */
import { showFailure } from '@/api/failure'
import { currentSession } from '@/api/session'
import { $tr } from '@/locale'
import { confirm, type ConfirmOptions } from '@/platform/dialogs'
import type { Venue } from '@/session/venue'
import { keepMissedDeed, takeMissedDeeds, type MissedDeed } from '@/strategy/own/missedDeeds'
import { whileBusy } from '@/strategy/record/busyCards'
import { fetchRunStatus } from '@/strategy/record/fetchRunStatus'

/**
 * These are names of texts. Only `content` is translated here, because it needs the strategy's
 * title; the rest goes to `confirm` as it is. An edit has a single button, as there is nothing to
 * decline.
 */
const QUESTIONS: Record<MissedDeed['deed'], ConfirmOptions & { content: string }> = {
  pause: { title: 'missed_pause_title', content: 'missed_pause', confirmText: 'strategy_index_pages_text15' },
  close: {
    title: 'missed_close_title',
    content: 'missed_close',
    confirmText: 'strategy_close_positions_button',
  },
  edit: {
    title: 'strategy_index_pages_text58',
    content: 'missed_edit',
    confirmText: 'strategy_open_seen',
    showCancel: false,
  },
}

/**
 * Each venue's code is imported only when one of its deeds is agreed to.
 */
const DO: Record<Venue, (missed: MissedDeed) => Promise<unknown>> = {
  async weex({ deed, ...strategy }) {
    const { ownStrategy, tellWhatIsLeft } = await import('@/strategy/own/ownStrategy')
    // An edit isn't repeated; the user is only told what is left of it. For the other deeds, the
    // name of the deed is also the name of the method that does it.
    if (deed === 'edit') await tellWhatIsLeft(strategy)
    else await whileBusy(strategy, () => ownStrategy[deed](strategy), deed)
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
    // A question about an edit is skipped unless the strategy is still paused. If its status can't
    // be fetched, it counts as paused and the question is asked.
    const { deed, id } = missed
    // It may have been started elsewhere since.
    if (deed === 'edit' && (await fetchRunStatus(id).catch(() => 'paused')) !== 'paused') continue
    if (session !== currentSession()) return
    const question = QUESTIONS[deed]
    const content = $tr(question.content, { title: missed.title })
    const agreed = await confirm({ ...question, content })
    if (session !== currentSession()) return
    // This isn't awaited, so the next question doesn't wait for the deed, and a failure is shown
    // without ending the loop.
    if (agreed) void DO[missed.venue](missed).catch(showFailure)
    // The login may have run out again, which closes the question.
    else keepMissedDeed(missed)
  }
}
