import { onScopeDispose, reactive, ref, shallowRef, toRef, type Ref } from 'vue'
import { currentSession, getToken } from '@/api/session'
import { pairText } from '@/market/pair'
import { toast } from '@/platform/dialogs'
import { DELETED } from '@/session/sharedChanges'
import { newsText } from '@/strategy/editing/newsText'
import { lateText } from '@/strategy/record/lateText'
import { useIsAway } from '@/ui/useIsAway'
import type { InstanceForm, ServiceRecord } from '../config/record'
import { useFormSending } from '../config/useFormSending'
import { applyEdit, isStoredIn } from './applyEdit'
import { whileInstanceBusy } from './busyInstances'
import { followLostEdit, offerToResume } from './heldInstance'
import { readAgain, type BitgetInstance } from './instance'
import { keepPaused, mayMove } from './instanceActions'
import { tellInstanceEdit, tellNewStatus } from './instanceChanges'
import { asKnown } from './knownInstance'
import { forgetPause, isPausedInEdit } from './pauseInEdit'
import { useInstanceForm } from './useInstanceForm'

/** With what the user was told. */
interface LostEdit {
  values: InstanceForm
  problem: string
}

/** Editing an instance: its settings, and all that happens after the tap on "save". `show`: whether the form is open. */
export function useInstanceEditor(before: BitgetInstance, show: Ref<boolean>) {
  /** As the service last had it. An edit that has gone wrong may have paused it. */
  const current = shallowRef(before)
  const settings = useInstanceForm(current)
  const { form } = settings

  const isOtherPage = useIsAway()
  /** The name for a message, if he has turned to something else. */
  const late = () => (!show.value || isOtherPage() ? before.title : '')
  const named = (text: string) => (text && late() ? lateText(late(), text) : text)
  const sending = useFormSending(form, show, {
    calledOff: 'bg_edit_called_off',
    async follow({ values }: LostEdit) {
      const isStored = await followLostEdit(current.value, values)
      void keepPaused(current.value)
      return isStored
    },
  })
  const problem = ref('')

  /** As the user last agreed to it: the first save names what has changed since then. */
  let known: ServiceRecord | undefined = asKnown(before).record
  /** An edit was sent, so a pause may come from that. */
  let isSent = false
  let isToldOfPause = false

  async function save(): Promise<void> {
    if (sending.busy) return
    sending.begin()
    problem.value = ''
    const session = currentSession()
    const isStored = await sending.attempt.run(store())
    sending.busy = false
    if (session !== currentSession() || !getToken()) return
    if (isStored) await tellSuccess()
    else if (isStored === false) await tellFailure()
    if (sending.lost) void sending.followIfClosed()
    else void keepPaused(current.value)
  }

  /**
   * All steps of a save, in order: true once the instance has the settings. Otherwise, `problem` says why it hasn't,
   * unless the user has cancelled.
   */
  async function store(): Promise<boolean> {
    if (!sending.lost && isStoredIn(current.value, form.values))
      return fail('mine_index_pages_bitgetFormErrorNoChanges')
    if (!(await agreesToMove())) return false
    const now = await readAgain(current.value)
    if (!sending.attempt.isOpen()) return false
    if (now instanceof Error) return fail(sending.lost?.problem ?? 'bg_edit_unread')
    if (now.status === DELETED) {
      tellNewStatus(now)
      sending.lost = null
      // That calls nothing off.
      sending.busy = false
      show.value = false
      return false
    }
    const news = findNews(now)
    if (news) return fail(news)
    sending.lost = null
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
      isWanted: sending.attempt.isOpen,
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
    if (!sending.attempt.maySend()) return false
    isSent = true
    const { values } = form
    const edit = await whileInstanceBusy(before.id, 'edit', () => {
      forgetPause(before.id)
      return applyEdit(current.value, values)
    })
    // An earlier one is still being looked for.
    if (!edit) return fail('bg_edit_unread')
    if (edit.now) {
      current.value = isPausedInEdit(before.id) ? { ...edit.now, status: 'paused' } : edit.now
      settings.show()
    } else sending.lost = { values, problem: edit.problem }
    form.outlives = sending.lost !== null || !show.value
    problem.value = edit.problem
    return edit.isStored
  }

  /** By the service: the user hasn't paused it himself. */
  const isHeld = () =>
    before.status === 'enabled' && current.value.status === 'paused' && !isPausedInEdit(before.id)

  async function tellSuccess(): Promise<void> {
    const reason = problem.value
    const text = named(reason || 'mine_index_pages_bitgetFormEditSuccess')
    const held = { isStored: true, reason, late: late() }
    form.forget()
    show.value = false
    tellInstanceEdit(current.value)
    if (isHeld()) await offerToResume(current.value, held)
    else toast(text, { icon: reason ? 'none' : 'success' })
  }

  /** The user's settings stay in the form. */
  async function tellFailure(): Promise<void> {
    if (!isSent) return
    if (!isHeld() || isToldOfPause) {
      if (late()) toast(named(problem.value))
      return
    }
    isToldOfPause = true
    const held = { isStored: false, reason: problem.value, late: late() }
    if (!(await offerToResume(current.value, held))) return
    current.value = { ...current.value, status: 'enabled' }
    isToldOfPause = false
  }

  // Without the page, nobody would see the questions of its steps.
  onScopeDispose(() => sending.attempt.callOff())

  return reactive({ settings, current, busy: toRef(sending, 'busy'), problem, save })
}
