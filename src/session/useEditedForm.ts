import { computed, nextTick, reactive, ref, shallowRef, toRaw, watch, type ShallowRef } from 'vue'
import type { PagePath } from '@/platform/pageTable'
import { storage } from '@/platform/storage'
import type { Loaded } from '@/ui/useLoaded'
import { readDraft } from './formDraft'
import { holds } from './holds'
import { storeForUser } from './userState'

const keyOf = (page: PagePath, subject: string) => `edited:${page}:${subject}`

/** Beside the changes that are kept, under a name that no field has: the values that they replace. */
const REPLACED = '(replaced)'

type Draft<Form> = Partial<Form> & { [REPLACED]?: Partial<Form> }

/** Whether the user has changed something there and not saved it. */
export const hasEdits = (page: PagePath, subject: string) => storage.get(keyOf(page, subject)) !== undefined

/** Forgets the kept change of one field. */
export function forgetEdit(page: PagePath, subject: string, field: string): void {
  const stored = readStored<Record<string, unknown>>(keyOf(page, subject))
  const { [field]: _taken, [REPLACED]: replaced, ...others } = stored
  if (Object.keys(others).length) storeForUser(keyOf(page, subject), { ...others, [REPLACED]: replaced })
  else storage.remove(keyOf(page, subject))
}

/**
 * A form that edits a record of the service. The user's changes are kept until they are saved, even through a reload
 * or a login, and are shown on top of the record as it is by then. `subject` is what the page edits, such as a
 * strategy's id. `together` adds the fields that some others depend on: they are kept and undone together. `differing`
 * says which fields of two records differ for the user.
 */
export function useEditedForm<Form extends object>(
  page: PagePath,
  subject: string,
  empty: () => Form,
  together = (names: readonly (keyof Form)[], _forms: readonly Form[]): readonly (keyof Form)[] => names,
  differing = differingFields<Form>,
) {
  const key = keyOf(page, subject)
  const form = reactive(empty()) as Form
  const record: ShallowRef<Form | null> = shallowRef(null)
  /** The record that the user has seen. It may have been loaded again since, for example when he came back. */
  let seen: Form | null = null

  /** The fields that differ from the record. */
  const changes = computed<Partial<Form>>(() => (record.value ? differences(form, record.value) : {}))
  const isChanged = computed(() => Object.keys(changes.value).length > 0)
  /** There are changes from an earlier visit. The user must see that: what he doesn't remember counts all the same. */
  const isResumed = ref(false)
  /** Those of them whose fields have been changed elsewhere since. */
  const overtaken: ShallowRef<(keyof Form)[]> = shallowRef([])
  function draftOn(before: Form): Draft<Form> {
    const names = together(Object.keys(changes.value) as (keyof Form)[], [form])
    return { ...pick(form, names), [REPLACED]: pick(before, names) }
  }
  watch(changes, () => {
    if (!record.value) return
    if (isChanged.value) return storeForUser(key, draftOn(record.value))
    storage.remove(key)
    isResumed.value = false
    overtaken.value = []
  })

  /**
   * Shows the record as it was loaded, with the user's changes on top. A new record is the empty form. `known`: as he
   * knows it from before, if it has changed elsewhere since.
   */
  function show(loaded: Form, known?: Form): void {
    const isFirst = !record.value
    const draft = record.value ? draftOn(record.value) : readStored<Form>(key)
    const before: Partial<Form> = draft[REPLACED] ?? {}
    // His own change is no news to the user, even if it was saved while its answer got lost.
    const saved = (Object.keys(before) as (keyof Form)[]).filter(
      (name) => !holds(draft[name], before[name]) && holds(loaded[name], draft[name]),
    )
    record.value = copy(loaded)
    seen = { ...(seen ?? copy(known ?? loaded)), ...pick(record.value, saved) }
    Object.assign(form, readDraft(copy(loaded), mergeDraft(draft, before, loaded)))
    if (!isFirst) return
    isResumed.value = isChanged.value
    overtaken.value = differing({ ...loaded, ...before }, loaded).filter((name) => name in changes.value)
  }

  /**
   * The fields that were changed elsewhere since the user was last told. The form shows them, below the user's own
   * changes. Ask it before anything that the user does with the form as a whole, such as a start.
   */
  function takeNews(): (keyof Form)[] {
    const [before, now] = [seen, record.value]
    seen = now
    if (!before || !now) return []
    // The user's own number counts. Of a list, both may have changed a part.
    const isOwn = (name: keyof Form) => name in changes.value && !isObject(form[name])
    return differing(before, now).filter((name) => !isOwn(name))
  }

  /** For right before a save: reads the record again first. Rejects if that fails. */
  async function findNews(loaded: Pick<Loaded<unknown>, 'reload' | 'failed'>): Promise<(keyof Form)[]> {
    await loaded.reload()
    if (loaded.failed) throw new Error('not known by now')
    // The new record comes through the component's props.
    await nextTick()
    return takeNews()
  }

  /** Call it once the service has saved the form: that is the record now. */
  function markSaved(): void {
    record.value = seen = copy(form)
    storage.remove(key)
  }

  /** Undoes all of the user's changes, or only those to these fields. */
  function undo(fields?: readonly (keyof Form)[]): void {
    if (!record.value) return
    const before = copy(record.value)
    const names = fields ? together(fields, [form, before]) : (Object.keys(before) as (keyof Form)[])
    for (const name of names) form[name] = before[name]
  }

  return { form, record, changes, isChanged, isResumed, overtaken, show, takeNews, findNews, markSaved, undo }
}

const isObject = (value: unknown): value is object => typeof value === 'object' && value !== null

const differingFields = <Form extends object>(one: Form, other: Form): (keyof Form)[] =>
  (Object.keys(one) as (keyof Form)[]).filter((name) => !holds(one[name], other[name]))

const readStored = <Form>(key: string) => (storage.get(key) ?? {}) as Draft<Form>

const pick = <Form extends object>(form: Form, names: readonly (keyof Form)[]) =>
  Object.fromEntries(names.map((name) => [name, form[name]])) as Partial<Form>

/** It consists of lists or records, each of which can be changed by itself. */
const hasParts = (value: unknown): value is Record<string, unknown> =>
  isObject(value) && Object.values(value).every(isObject)

/** The user's changes, with what only others have changed since in the same fields. */
const mergeDraft = <Form extends object>(draft: Draft<Form>, before: Partial<Form>, now: Form) =>
  Object.fromEntries(
    Object.entries(draft).map(([name, mine]) => [
      name,
      withOthers(mine, before[name as keyof Form], now[name as keyof Form]),
    ]),
  )

/** A value that the user has changed, with the parts of it that only others have changed since. */
function withOthers(mine: unknown, before: unknown, now: unknown): unknown {
  if (!hasParts(mine) || !hasParts(before) || !hasParts(now)) return mine
  const names = [mine, before, now].map((value) => Object.keys(value).join())
  if (new Set(names).size > 1) return withOtherLength(mine, before, now) ?? mine
  const parts = Object.entries(mine).map(([name, part]) => [
    name,
    holds(part, before[name]) ? now[name] : withOthers(part, before[name], now[name]),
  ])
  return Array.isArray(mine) ? parts.map(([, part]) => part) : Object.fromEntries(parts)
}

/** Lists of which one has got longer or shorter: what the other one has changed goes where it was. */
function withOtherLength(mine: unknown, before: unknown, now: unknown): unknown[] | null {
  if (!Array.isArray(mine) || !Array.isArray(before) || !Array.isArray(now)) return null
  const [changed, list] = mine.length === before.length ? [mine, now] : [now, mine]
  if (changed.length !== before.length) return null
  const merged = [...list]
  for (const [at, part] of changed.entries()) {
    if (holds(part, before[at])) continue
    const place = list.findIndex((other) => holds(other, before[at]))
    if (place < 0) return null
    merged[place] = part
  }
  return merged
}

const copy = <Form extends object>(form: Form): Form => JSON.parse(JSON.stringify(toRaw(form)))

function differences<Form extends object>(form: Form, record: Form): Partial<Form> {
  const same = (name: keyof Form) => JSON.stringify(form[name]) === JSON.stringify(record[name])
  return Object.fromEntries(
    Object.entries(form).filter(([name]) => !same(name as keyof Form)),
  ) as Partial<Form>
}
