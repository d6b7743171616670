import { reactive, ref, shallowRef } from 'vue'
import { currentSession, getToken } from '@/api/session'
import { pairText } from '@/market/pair'
import { toast } from '@/platform/dialogs'
import { DELETED } from '@/session/sharedChanges'
import { newsText } from '@/strategy/editing/newsText'
import { useIsAway } from '@/ui/useIsAway'
import { useIsLeft } from '@/ui/useLatest'
import type { InstanceForm, ServiceRecord } from '../config/record'
import { applyEdit, isStoredIn } from './applyEdit'
import { followLostEdit, offerToResume } from './heldInstance'
import { readAgain, type BitgetInstance } from './instance'
import { mayMove } from './instanceActions'
import { tellInstanceEdit, tellNewStatus } from './instanceChanges'
import { asKnown } from './knownInstance'
import { useInstanceForm } from './useInstanceForm'

/** Editing an instance: its settings, and all that happens after the tap on "save". `close` closes the form. */
export function useInstanceEditor(before: BitgetInstance, close: () => void) {
  /** As the service last had it. An edit that has gone wrong may have paused it. */
  const current = shallowRef(before)
  const settings = useInstanceForm(current)
  const { form } = settings

  const isAway = useIsAway()
  const isLeft = useIsLeft()
  const busy = ref(false)
  const problem = ref('')

  /** As the user last agreed to it: the first save names what has changed since then. */
  let known: ServiceRecord | undefined = asKnown(before).record
  /** What was sent, as long as nobody knows what has come of it, and what the user was told. */
  let lost: { values: InstanceForm; problem: string } | null = null
  /** An edit was sent, so a pause may come from that. */
  let isSent = false
  let isToldOfPause = false

  async function save(): Promise<void> {
    if (busy.value) return
    busy.value = true
    problem.value = ''
    const session = currentSession()
    const isStored = await store()
    busy.value = false
    if (session !== currentSession() || !getToken()) return
    await (isStored ? tellSuccess() : tellFailure())
    if (isLeft()) leave()
  }

  /**
   * All steps of a save, in order: true once the instance has the settings. Otherwise, `problem` says why it hasn't,
   * unless the user has cancelled.
   */
  async function store(): Promise<boolean> {
    if (!lost && isStoredIn(current.value, form.values))
      return fail('mine_index_pages_bitgetFormErrorNoChanges')
    if (!(await agreesToMove())) return false
    const now = await readAgain(current.value)
    if (isLeft()) return false
    if (now instanceof Error) return fail(lost?.problem ?? 'bg_edit_unread')
    if (now.status === DELETED) {
      tellNewStatus(now)
      close()
      return false
    }
    const news = findNews(now)
    if (news) return fail(news)
    lost = null
    // An earlier edit may have arrived after all.
    return isStoredIn(now, form.values) || send()
  }

  function fail(text: string): false {
    problem.value = text
    return false
  }

  /** Another coin or account leaves behind what is open. */
  function agreesToMove(): Promise<boolean> {
    const { credential_id, symbol = '' } = form.values
    const account = settings.accountChoices.find(({ value }) => value === credential_id)?.label
    return mayMove(current.value, {
      pair: symbol === form.own.symbol ? '' : pairText(symbol),
      account: credential_id === form.own.credential_id ? '' : (account ?? credential_id),
    })
  }

  /**
   * The edit is made to the instance as it is now. If the service has paused it in the meantime, it must not be resumed;
   * other changes from elsewhere have to be seen first.
   */
  function findNews(now: BitgetInstance): string {
    current.value = now
    const news = form.findNews(now.record, known)
    known = undefined
    return newsText(news) || (form.mistakes.length ? 'bg_edit_changed_elsewhere' : '')
  }

  async function send(): Promise<boolean> {
    isSent = true
    const { values } = form
    const edit = await applyEdit(current.value, values)
    if (edit.now) {
      current.value = edit.now
      settings.show()
    } else lost = { values, problem: edit.problem }
    form.isLost = lost !== null
    problem.value = edit.problem
    return edit.isStored
  }

  const isHeld = () => before.status === 'enabled' && current.value.status === 'paused'

  async function tellSuccess(): Promise<void> {
    close()
    tellInstanceEdit(current.value)
    const reason = problem.value
    if (isHeld()) await offerToResume(current.value, { isStored: true, reason })
    else toast(reason || 'mine_index_pages_bitgetFormEditSuccess', { icon: reason ? 'none' : 'success' })
  }

  /** The user's settings stay in the form. */
  async function tellFailure(): Promise<void> {
    if (!isSent) return
    if (!isHeld() || isToldOfPause) {
      if (isAway()) toast(problem.value)
      return
    }
    isToldOfPause = true
    if (!(await offerToResume(current.value, { isStored: false, reason: problem.value }))) return
    current.value = { ...current.value, status: 'enabled' }
    isToldOfPause = false
  }

  /** The form is closed, or its page. */
  function leave(): void {
    if (lost) void followLostEdit(current.value, lost.values)
    lost = null
  }

  return reactive({ settings, current, busy, problem, save, leave })
}
