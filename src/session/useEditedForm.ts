import { computed, nextTick, reactive, shallowRef, toRaw, watch, type ShallowRef } from 'vue'
import type { PagePath } from '@/platform/pageTable'
import { storage } from '@/platform/storage'
import type { Loaded } from '@/ui/useLoaded'
import { readDraft } from './formDraft'
import { storeForUser } from './userState'

const keyOf = (page: PagePath, subject: string) => `edited:${page}:${subject}`

/** Whether the user has changed something there and not saved it. */
export const hasEdits = (page: PagePath, subject: string) => storage.get(keyOf(page, subject)) !== undefined

/** Forgets the kept change of one field. */
export function forgetEdit(page: PagePath, subject: string, field: string): void {
  const { [field]: _taken, ...others } = (storage.get(keyOf(page, subject)) ?? {}) as Record<string, unknown>
  if (Object.keys(others).length) storeForUser(keyOf(page, subject), others)
  else storage.remove(keyOf(page, subject))
}

/**
 * A form that edits a record of the service. The user's changes are kept until they are saved, even through a reload
 * or a login, and are shown on top of the record as it is by then. `subject` is what the page edits, such as a
 * strategy's id. `together` adds the fields that some others depend on: they are kept and undone together.
 */
export function useEditedForm<Form extends object>(
  page: PagePath,
  subject: string,
  empty: () => Form,
  together = (names: readonly (keyof Form)[], _forms: readonly Form[]): readonly (keyof Form)[] => names,
) {
  const key = keyOf(page, subject)
  const form = reactive(empty()) as Form
  const record: ShallowRef<Form | null> = shallowRef(null)

  /** The fields that differ from the record. */
  const changes = computed<Partial<Form>>(() => (record.value ? differences(form, record.value) : {}))
  const isChanged = computed(() => Object.keys(changes.value).length > 0)
  const kept = () => {
    const names = together(Object.keys(changes.value) as (keyof Form)[], [form])
    return Object.fromEntries(names.map((name) => [name, form[name]]))
  }
  watch(changes, () => {
    if (isChanged.value) storeForUser(key, kept())
    else if (record.value) storage.remove(key)
  })

  /** Shows the record as it was loaded, with the user's changes on top. A new record is the empty form. */
  function show(loaded: Form): void {
    const changed = record.value ? kept() : storage.get(key)
    record.value = copy(loaded)
    Object.assign(form, readDraft(copy(loaded), changed))
  }

  /**
   * For right before a save: reads the record again, and returns the fields that were changed elsewhere. The form shows
   * them by then, below the user's own changes. Rejects if the record can't be read.
   */
  async function findNews(loaded: Pick<Loaded<unknown>, 'reload' | 'failed'>): Promise<(keyof Form)[]> {
    const before = record.value
    await loaded.reload()
    if (loaded.failed) throw new Error('not known by now')
    // The new record comes through the component's props.
    await nextTick()
    if (!before || !record.value) return []
    // The user's own number counts. Of a list, both may have changed a part.
    const isOwn = (name: string) => name in changes.value && !isObject(form[name as keyof Form])
    return Object.keys(differences(record.value, before)).filter((name) => !isOwn(name)) as (keyof Form)[]
  }

  /** Call it once the service has saved the form: that is the record now. */
  function markSaved(): void {
    record.value = copy(form)
    storage.remove(key)
  }

  /** Undoes all of the user's changes, or only those to these fields. */
  function undo(fields?: readonly (keyof Form)[]): void {
    if (!record.value) return
    const before = copy(record.value)
    const names = fields ? together(fields, [form, before]) : (Object.keys(before) as (keyof Form)[])
    for (const name of names) form[name] = before[name]
  }

  return { form, record, changes, isChanged, show, findNews, markSaved, undo }
}

const isObject = (value: unknown) => typeof value === 'object' && value !== null

const copy = <Form extends object>(form: Form): Form => JSON.parse(JSON.stringify(toRaw(form)))

function differences<Form extends object>(form: Form, record: Form): Partial<Form> {
  const same = (name: keyof Form) => JSON.stringify(form[name]) === JSON.stringify(record[name])
  return Object.fromEntries(
    Object.entries(form).filter(([name]) => !same(name as keyof Form)),
  ) as Partial<Form>
}
