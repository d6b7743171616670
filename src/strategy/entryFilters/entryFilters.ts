import { shallowReactive } from 'vue'
import { failureText } from '@/api/failure'
import { sendOrFind } from '@/api/lostAnswer'
import { strategyApi } from '@/api/strategy'
import { toast } from '@/platform/dialogs'
import {
  isSameSet,
  layOver,
  readFilterSet,
  writeGroups,
  type FilterGroup,
  type FilterSet,
  type Relation,
} from './filterGroups'

/** The filters of one strategy, as the service holds them and with what the user has changed since. */
export interface EntryFilters extends Readonly<FilterSet> {
  /** "ready": the user may change them. Not before they are known: what he saved then would delete the others. */
  readonly view: 'loading' | 'failed' | 'ready'
  readonly loading: boolean
  /** Something is left to be done once there is a network. */
  readonly failed: boolean
  readonly saving: boolean
  /** Why the latest changes aren't at the service; "" while they are, or on their way there. */
  readonly problem: string
  /** Changes are saved by themselves; resolves with whether this one has been. */
  change(changed: Partial<FilterSet>): Promise<boolean>
  save(): Promise<boolean>
  /** Loads anew. Changes of the user are saved before, and stay when they can't be. */
  reload(): Promise<void>
  /** Takes up what failed. */
  retry(): Promise<void>
  /** Back to what the service holds. */
  discard(): Promise<void>
  /** Resolves when the template's group is there; rejects when it could not be made. */
  applyTemplate(templateId: string): Promise<void>
  hasUnsaved(): boolean
  /** Resolves when nothing is under way any more. */
  settled(): Promise<unknown>
}

/**
 * Loads, saves and templates of a strategy run one after the other, so that none undoes what another has done. Changes
 * that come during a save are sent together after it. The same filters may have been changed on another page or phone:
 * the service replaces them all, so each save lays the user's changes over what it has by now.
 */
export function createEntryFilters(strategyId: string): EntryFilters {
  const state = shallowReactive({
    groups: [] as readonly FilterGroup[],
    relation: 'AND' as Relation,
    isKnown: false,
    loading: false,
    loadFailed: false,
    saving: false,
    problem: '',

    get view() {
      return state.isKnown ? 'ready' : state.loadFailed ? 'failed' : 'loading'
    },
    get failed() {
      return state.loadFailed || state.problem !== ''
    },

    change(changed: Partial<FilterSet>) {
      if (!state.isKnown) return Promise.resolve(false)
      Object.assign(state, changed)
      state.groups = state.groups.map(restWithoutItems)
      changes++
      return state.save()
    },
    save: () =>
      (nextSave ??= inTurn(() => {
        nextSave = undefined
        return send()
      })),
    reload: () => inTurn(async () => void ((await sendChanges()) && (await load()))),
    retry: () => (state.isKnown && state.problem ? state.save().then(() => {}) : state.reload()),
    discard: () => inTurn(load),
    applyTemplate: (templateId: string) => inTurn(() => apply(templateId)),
    hasUnsaved: () => changes !== saved,
    settled: () => turn,
  })

  /** As the service had them last. */
  let stored: FilterSet = { groups: [], relation: 'AND' }
  /** Counts the changes of the user, and those that the service has. */
  let changes = 0
  let saved = 0
  let turn: Promise<unknown> = Promise.resolve()
  /** The save that waits for its turn: it will hold whatever changes until then. */
  let nextSave: Promise<boolean> | undefined

  function inTurn<Result>(run: () => Promise<Result>): Promise<Result> {
    const result = turn.then(run)
    turn = result.catch(() => {})
    return result
  }

  function shown(): FilterSet {
    return { groups: state.groups, relation: state.relation }
  }

  /** Rejects where the service doesn't say. */
  async function fetchSet(): Promise<FilterSet> {
    const known = { ...shown(), groups: [...state.groups, ...stored.groups] }
    const found = readFilterSet(await strategyApi.getFilterGroups(strategyId), known)
    if (!found) throw new Error('no filters')
    return found
  }

  /** What the user has changed meanwhile stays on top. */
  function take(now: FilterSet, asked: FilterSet, until: number): void {
    Object.assign(state, layOver(now, asked, shown()), { isKnown: true, problem: '' })
    stored = now
    saved = until
  }

  async function send(): Promise<boolean> {
    if (!state.isKnown) return false
    const [sent, until] = [shown(), changes]
    state.saving = true
    try {
      const wanted = layOver(await fetchSet(), stored, sent)
      await sendOrFind<unknown>(
        () => strategyApi.saveFilterGroups(strategyId, writeGroups(wanted.groups), wanted.relation),
        async () => isSameSet(await fetchSet(), wanted) || null,
      )
      take(wanted, sent, until)
      return true
    } catch (error) {
      state.problem = failureText(error, '保存失败')
      toast('自动保存失败，请重试')
      return false
    } finally {
      state.saving = false
    }
  }

  async function sendChanges(): Promise<boolean> {
    while (state.hasUnsaved()) if (!(await send())) return false
    return true
  }

  async function load(): Promise<void> {
    const [asked, until] = [shown(), changes]
    state.loading = true
    state.loadFailed = false
    const found = await fetchSet().catch(() => undefined)
    state.loading = false
    state.loadFailed = !found
    if (found) take(found, asked, until)
  }

  async function apply(templateId: string): Promise<void> {
    if (!(await sendChanges())) throw new Error(state.problem)
    const count = state.isKnown ? state.groups.length : Infinity
    // The service adds the group by itself: what is on screen would delete it.
    state.isKnown = false
    state.loadFailed = false
    const failure = await strategyApi.applyEntryFilterTemplate(templateId, strategyId).then(
      () => null,
      (error: unknown) => ({ error }),
    )
    await load()
    // The answer may have been lost, and the group be there.
    if (failure && !(state.isKnown && state.groups.length > count)) throw failure.error
  }

  return state
}

/** A group without items checks nothing, and the service takes none such that is active. */
const restWithoutItems = (group: FilterGroup): FilterGroup =>
  group.isActive && group.items.length === 0 ? { ...group, isActive: false } : group
