/*
 * Holds the user's Bitget strategies, their overview and the quota in refs at module level, which
 * every caller of the store shares. A load asks for all three at once and writes them only if no
 * later load or reset has come in between; the filters change first and then load. The look-up of
 * a strategy behind an instance uses the loaded rows, then the service, and remembers the result.
 * When the user's state is emptied, `reset` clears all of it and disowns requests on their way.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { belongsToUser } from '@/account/userState'
import { bitgetApi } from '@/api/bitget'
import { failureText } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { isPlainObject, unwrapData } from '@/api/reply'
import { useLatest } from '@/ui/useLatest'

/** The plaza strategy behind an instance. */
export interface StrategyLink {
  /** False: it could not be looked up, and another try may help. */
  readonly resolved: boolean
  readonly bgStrategyId: string
  /** The service's word for the link; "none" and "missing" are no link. */
  readonly strategyLink: string
}

/**
 * Also the answer for an empty id. It is never stored, so the next call tries again.
 */
export const UNRESOLVED_LINK: StrategyLink = { resolved: false, bgStrategyId: '', strategyLink: '' }

type Data = Readonly<Record<string, unknown>>

/**
 * List and look-up both ask for this page alone, so `mineTotal` may exceed the number of rows.
 */
const PAGE = { page: 1, page_size: 50 }

const mine = shallowRef<Data | null>(null)
const overview = shallowRef<Data | null>(null)
const quota = shallowRef<Data | null>(null)
const overviewFailed = ref(false)
const statusFilter = ref('')
const keywordFilter = ref('')
const loading = ref(false)
const errorText = ref('')
const loaded = ref(false)

const latest = useLatest()
let links = new Map<string, StrategyLink>()

/**
 * Evaluated at the first read, not here, which is why it may use `listOf` from further down.
 */
const mineRows = computed(() => listOf(mine.value?.items))
/**
 * The service's total counts if it is a finite number from 0 up; a missing one, or one sent as
 * text, gives way to the number of rows.
 */
const mineTotal = computed(() => {
  const total = mine.value?.total
  return typeof total === 'number' && total >= 0 && Number.isFinite(total) ? total : mineRows.value.length
})
const mineErrors = computed(() => listOf(mine.value?.errors))
const overviewErrors = computed(() => listOf(overview.value?.errors))

/** Of loads that overlap, the last one asked for counts. Never rejects. */
async function load({ silent = false } = {}): Promise<void> {
  const wanted = latest()
  if (!silent) loading.value = true
  errorText.value = ''
  // `allSettled` lets each request fail alone: a rejected quota doesn't cost the user the list.
  const [list, totals, limits] = await Promise.allSettled([
    bitgetApi.getMyStrategies({ ...PAGE, status: statusFilter.value, keyword: keywordFilter.value }),
    bitgetApi.getMyStrategiesOverview(),
    bitgetApi.getQuota(),
  ])
  if (!wanted()) return

  // A failed request leaves null here, so old rows don't stay on screen beside the error.
  mine.value = dataOf(list)
  overview.value = dataOf(totals)
  quota.value = dataOf(limits)
  overviewFailed.value = totals.status === 'rejected'
  // Stays true when a later load fails, until the reset.
  if (list.status === 'fulfilled') loaded.value = true
  // The list's failure goes first. That of the overview isn't told here, but in `overviewFailed`.
  errorText.value = failureOf(list) || failureOf(limits)
  // Done for silent loads too: one may have overtaken a load that set the flag and has returned
  // above without clearing it.
  loading.value = false
}

async function setStatusFilter(status: string): Promise<void> {
  if (status.trim() === statusFilter.value) return
  statusFilter.value = status.trim()
  await load()
}

/** The same keyword once more loads again. */
async function applyKeyword(keyword: string): Promise<void> {
  const before = keywordFilter.value
  keywordFilter.value = keyword.trim()
  // Loads unless the keyword was empty and still is. Going from "btc" to "" loads, to show the
  // full list again.
  if (before || keywordFilter.value) await load()
}

async function resolveStrategyLink(instanceId: unknown): Promise<StrategyLink> {
  const id = String(instanceId ?? '').trim()
  if (!id) return UNRESOLVED_LINK
  // Keeps hold of this user's map: `reset` puts a new one in place, so an answer that comes after
  // it is written to the old map and doesn't reach the next user.
  const known = links
  let link = known.get(id) ?? linkIn(mineRows.value, id)
  if (!link) {
    try {
      // Asks without the filters, which may have kept the instance out of the loaded rows.
      const data = unwrapData(await bitgetApi.getMyStrategies(PAGE))
      const rows = isPlainObject(data) ? listOf(data.items) : []
      // The service answered without such an instance. That is a result, so it is marked as
      // resolved and remembered.
      link = linkIn(rows, id) ?? { ...UNRESOLVED_LINK, resolved: true }
    } catch {
      return UNRESOLVED_LINK
    }
  }
  known.set(id, link)
  return link
}

function reset(): void {
  // What is still on its way belongs to the one who asked.
  latest()
  links = new Map()
  mine.value = overview.value = quota.value = null
  overviewFailed.value = loading.value = loaded.value = false
  statusFilter.value = keywordFilter.value = errorText.value = ''
}
belongsToUser(reset)

/**
 * `reactive` unwraps the refs, so callers read `store.loading` without `.value` and still follow
 * its changes.
 */
const strategies = reactive({
  mine,
  mineRows,
  mineTotal,
  mineErrors,
  overview,
  overviewFailed,
  overviewErrors,
  quota,
  statusFilter,
  keywordFilter,
  loading,
  errorText,
  loaded,
  load,
  setStatusFilter,
  applyKeyword,
  resolveStrategyLink,
  reset,
})

/** The user's strategies at Bitget, with their overview and how many more there may be. */
export const useBitgetStrategyStore = () => strategies

const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/**
 * Null for a rejected request, and also for an answer whose data is no plain object.
 */
function dataOf(result: PromiseSettledResult<unknown>): Data | null {
  const data = result.status === 'fulfilled' && unwrapData(result.value)
  return isPlainObject(data) ? data : null
}

const failureOf = (result: PromiseSettledResult<unknown>) =>
  result.status === 'rejected' ? failureText(result.reason, 'load_failed') : ''

function linkIn(rows: unknown[], id: string): StrategyLink | undefined {
  const row = rows.map((row) => fieldsOf(row)).find((field) => field.id('instance_id') === id)
  return (
    row && { resolved: true, bgStrategyId: row.id('bg_strategy_id'), strategyLink: row.line('strategy_link') }
  )
}
