import { shallowReactive } from 'vue'
import { failureText } from '@/api/failure'
import { sendOrFind } from '@/api/lostAnswer'
import { strategyApi } from '@/api/strategy'
import { toast } from '@/platform/dialogs'
import {
  isSameSet,
  layOver,
  writeGroups,
  type FilterGroup,
  type FilterSet,
  type Relation,
} from './filterGroups'
import { fetchFilterSet, noteFirstFilters, noteOwnFilters } from './seenFilters'

/** The filters of one strategy: those at the service, with the user's newer changes. */
export interface EntryFilters extends Readonly<FilterSet> {
  /** "ready": the user may change them. Before they are known, saving a change would delete all the others. */
  readonly view: 'loading' | 'failed' | 'ready'
  readonly loading: boolean
  /** Something still has to be done once there is a network. */
  readonly failed: boolean
  /** Why they aren't known, see `Loaded`. */
  readonly error: unknown
  readonly saving: boolean
  /** Why the latest changes aren't at the service; "" if they are, or are on their way. */
  readonly problem: string
  /** Changes are saved automatically. Resolves with whether this one was. */
  change(changed: Partial<FilterSet>): Promise<boolean>
  save(): Promise<boolean>
  /** Loads again. The user's changes are saved first; if that fails, they stay. */
  reload(): Promise<void>
  /** Does again what has failed. */
  retry(): Promise<void>
  /** Returns to what the service has. */
  discard(): Promise<void>
  /** Resolves once the template's group is there; rejects if it couldn't be created. */
  applyTemplate(templateId: string): Promise<void>
  hasUnsaved(): boolean
  /** Resolves once nothing is on its way any more. */
  settled(): Promise<unknown>
}

/**
 * Loads, saves and templates of a strategy run one after the other, so that none undoes another. Changes that are made
 * during a save are sent together after it. The same filters may be changed on another page or phone. A save replaces
 * all of them at the service, so it applies the user's changes to the service's current filters.
 */
export function createEntryFilters(strategyId: string): EntryFilters {
  const state = shallowReactive({
    groups: [] as readonly FilterGroup[],
    relation: 'AND' as Relation,
    isKnown: false,
    loading: false,
    loadFailed: false,
    error: null as unknown,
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

  /** The last state that the service reported. */
  let stored: FilterSet = { groups: [], relation: 'AND' }
  /** Counts the user's changes, and those that have reached the service. */
  let changes = 0
  let saved = 0
  let turn: Promise<unknown> = Promise.resolve()
  /** The save that is waiting for its turn. It will include everything that changes until then. */
  let nextSave: Promise<boolean> | undefined

  function inTurn<Result>(run: () => Promise<Result>): Promise<Result> {
    const result = turn.then(run)
    turn = result.catch(() => {})
    return result
  }

  function shown(): FilterSet {
    return { groups: state.groups, relation: state.relation }
  }

  const fetchSet = () =>
    fetchFilterSet(strategyId, { ...shown(), groups: [...state.groups, ...stored.groups] })

  /** Anything that the user has changed in the meantime stays on top. */
  function take(now: FilterSet, asked: FilterSet, until: number): void {
    Object.assign(state, layOver(now, asked, shown()), { isKnown: true, problem: '' })
    noteFirstFilters(strategyId, now)
    stored = now
    saved = until
  }

  async function send(): Promise<boolean> {
    if (!state.isKnown) return false
    const [sent, until] = [shown(), changes]
    state.saving = true
    try {
      const before = await fetchSet()
      const wanted = layOver(before, stored, sent)
      await sendOrFind<unknown>(
        () => strategyApi.saveFilterGroups(strategyId, writeGroups(wanted.groups), wanted.relation),
        async () => isSameSet(await fetchSet(), wanted) || null,
      )
      // An earlier save may have arrived although nobody knew.
      noteOwnFilters(strategyId, isSameSet(before, sent) ? stored : before, wanted)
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
    const found = await fetchSet().catch((error: unknown) => void (state.error = error))
    state.loading = false
    state.loadFailed = !found
    if (found) take(found, asked, until)
  }

  async function apply(templateId: string): Promise<void> {
    if (!(await sendChanges())) throw new Error(state.problem)
    const [isKnown, before] = [state.isKnown, stored]
    const count = isKnown ? before.groups.length : Infinity
    // The service itself adds the group, and saving what is on screen would delete it.
    state.isKnown = false
    state.loadFailed = false
    const failure = await strategyApi.applyEntryFilterTemplate(templateId, strategyId).then(
      () => null,
      (error: unknown) => ({ error }),
    )
    await load()
    // Only the answer may have been lost, and the group may be there.
    if (failure && !(state.isKnown && state.groups.length > count)) throw failure.error
    if (isKnown && state.isKnown) noteOwnFilters(strategyId, before, stored)
  }

  return state
}

/** A group without items checks nothing, and the service doesn't accept it as active. */
const restWithoutItems = (group: FilterGroup): FilterGroup =>
  group.isActive && group.items.length === 0 ? { ...group, isActive: false } : group
