import { findLater } from '@/api/findLater'
import { undoneText } from '@/api/sendForSure'
import { $tr } from '@/locale'
import { confirm, toast } from '@/platform/dialogs'
import { RESUME_QUESTION } from '@/strategy/editing/resumeQuestion'
import { lateText } from '@/strategy/record/lateText'
import type { InstanceForm } from '../config/record'
import { isStoredIn, lookUp, SAVE } from './applyEdit'
import { whileInstanceBusy } from './busyInstances'
import { readAgain, type BitgetInstance } from './instance'
import { runInstanceAction, tellWhatIsLeft } from './instanceActions'
import { tellInstanceEdit } from './instanceChanges'
import { isPausedInEdit } from './pauseInEdit'

interface Held {
  /** Whether it has the new settings. */
  isStored: boolean
  /** Why it wasn't resumed, or why the edit failed. */
  reason?: string
  /** The strategy's name, if the user has turned to something else by now. */
  late?: string
}

/**
 * An edit has left an instance paused, which the user must not miss: nothing trades any more. True if it runs again;
 * otherwise, he hears what is still open.
 */
export async function offerToResume(
  instance: BitgetInstance,
  { isStored, reason, late }: Held,
): Promise<boolean> {
  const text = $tr(isStored ? 'bg_edit_stored_paused' : 'bg_edit_paused')
  const question =
    isStored && !reason
      ? RESUME_QUESTION
      : {
          ...RESUME_QUESTION,
          title: isStored ? RESUME_QUESTION.title : 'legacy_phrases_locale_text13',
          content: [reason, text].filter(Boolean).join('\n\n'),
        }
  const agreed = await confirm(late ? { ...question, content: lateText(late, question.content) } : question)
  if (agreed && (await runInstanceAction('resume', instance))) return true
  if (!agreed && isStored) toast('strategy_edit_stay_paused_toast')
  // If the resume got no answer, it may be running.
  const now = agreed ? await readAgain(instance) : instance
  if (!(now instanceof Error) && now.status === 'paused') void tellWhatIsLeft(instance)
  return false
}

/**
 * The user has closed a form whose last edit got no answer: he hears what has come of it once anybody knows. True if it was
 * saved.
 */
export async function followLostEdit(before: BitgetInstance, values: InstanceForm): Promise<boolean> {
  async function find() {
    const now = await lookUp(before.id)
    const isHeld = before.status === 'enabled' && now.status === 'paused' && !isPausedInEdit(before.id)
    const isStored = isStoredIn(now, values)
    return isStored || isHeld ? { now, isStored, isHeld } : null
  }
  const found = await whileInstanceBusy(before.id, 'edit', () => findLater(find)).catch(() => undefined)
  if (found === undefined) return false
  if (found?.isStored) tellInstanceEdit(found.now)
  const { title } = before
  if (found?.isHeld) await offerToResume(found.now, { ...found, late: title })
  else if (found) toast(lateText(title, 'mine_index_pages_bitgetFormEditSuccess'), { icon: 'success' })
  else toast(lateText(title, undoneText(SAVE)))
  return Boolean(found?.isStored)
}
