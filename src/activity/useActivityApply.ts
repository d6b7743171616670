import { reactive, ref } from 'vue'
import { activityApi } from '@/api/activity'
import { showFailure } from '@/api/failure'
import { fieldsOf } from '@/api/fields'
import { readList, unwrapData } from '@/api/reply'
import { sendForSure } from '@/api/sendForSure'
import { getToken } from '@/api/session'
import { confirm, toast, withLoading } from '@/platform/dialogs'
import { ensureExchangeConnected, requireLogin } from '@/account/gates'
import { useIsLeft, useLatest } from '@/ui/useLatest'
import { normalizeActivityList } from './activity'
import { firstRefusal, isAppliedResult, readApplyResult, type ApplyResultRow } from './applyResult'
import type { Application } from './status'

const LOADING = 'common.loading'
/** The page that shows which ones the user has joined. */
const WHERE = 'activity_index_pages_text23'
const FAILED = 'activity_index_pages_text16'
const JOINED_ALL = 'activity_joined_all'
const NEEDS_ACCOUNT = { content: 'activity_needs_account' }
const APPLIED: Application = { isApplied: true, applyStatus: 'applied', applyRejectReason: '' }

const tell = (title: string, content: string) =>
  confirm({ title, content, confirmText: 'common.confirm', showCancel: false })

async function fetchJoinedIds(): Promise<string[]> {
  const own = normalizeActivityList(readList(await activityApi.getMine({ page: 1, size: 99 })))
  return own.filter(({ isApplied }) => isApplied).map(({ id }) => id)
}

/** Whether the user has joined after all, in the shape of a reply. */
const findApplication = async (activityId: string): Promise<object | null> =>
  (await fetchJoinedIds()).includes(activityId) ? { applied: true } : null

/** What can be joined together. */
async function fetchBatchStatus() {
  const field = fieldsOf(unwrapData(await activityApi.getBatchApplyStatus()))
  return { isBlocked: field.flag('button_disabled'), openCount: field.number('total', 'total_count') }
}

/** What the user has joined if nothing is left to join, in the shape of a reply. */
async function findAllApplications(): Promise<object | null> {
  const { openCount } = await fetchBatchStatus()
  if (openCount === null) throw new Error('not known')
  if (openCount > 0) return null
  const ids = await fetchJoinedIds()
  return { items: ids.map((activity_id) => ({ activity_id, already_applied: true })) }
}

/** Tells why the user can't take part. */
export const showRefusal = (reason: string) => tell(FAILED, reason || FAILED)

interface ApplyOptions {
  /** Whether the screen shows an activity to join. Needed if the service doesn't say how many there are. */
  hasOpenActivity: () => boolean
  /** Whether the user has joined everything that the screen shows. */
  hasJoinedAll?: () => boolean
  /** Updates the user's application for an activity on the screen. */
  setApplication: (activityId: string, application: Application) => void
  /** What the result popup lists after joining all. Without a row, the first reason shows as a toast. */
  resultRows: (items: unknown[], joinedCount: number | null) => ApplyResultRow[]
  /** A reply with nothing but an error counts as a refusal too. */
  errorIsRefusal?: boolean
}

/** Joining one activity, or all that are open, on a screen that lists some of them. */
export function useActivityApply({
  hasOpenActivity,
  hasJoinedAll = () => false,
  setApplication,
  resultRows,
  errorIsRefusal = false,
}: ApplyOptions) {
  /** The activities that are being joined one by one. */
  const applying = reactive(new Set<string>())
  const applyingAll = ref(false)
  const applyBlocked = ref(false)
  /** The service's own count; null if it gives none. */
  const openCount = ref<number | null>(null)
  /** The service has said what can be joined. */
  let isKnown = false
  const results = ref<ApplyResultRow[]>([])
  const resultsShown = ref(false)
  const latestStatus = useLatest()
  const isLeft = useIsLeft()
  const canApplyAll = () =>
    !applyBlocked.value && (openCount.value === null ? hasOpenActivity() : openCount.value > 0)

  async function loadBatchApplyStatus(): Promise<void> {
    const wanted = latestStatus()
    const status = getToken() ? await fetchBatchStatus().catch(() => null) : null
    if (!wanted()) return
    isKnown = status !== null
    applyBlocked.value = status?.isBlocked ?? false
    openCount.value = status?.openCount ?? null
  }

  async function applyActivity({ activityId, isApplied }: { activityId: string; isApplied: boolean }) {
    if (!activityId || isApplied || applying.has(activityId)) return
    applying.add(activityId)
    try {
      if (await ensureExchangeConnected(NEEDS_ACCOUNT)) await sendApplication(activityId)
    } finally {
      applying.delete(activityId)
    }
  }

  async function sendApplication(activityId: string): Promise<void> {
    try {
      const send = () =>
        sendForSure<unknown>(
          { what: 'activity_index_pages_text19', where: WHERE },
          () => activityApi.apply(activityId),
          () => findApplication(activityId),
        )
      const reply = fieldsOf(unwrapData(await withLoading(LOADING, send)))
      if (reply.flag('applied')) {
        setApplication(activityId, APPLIED)
        void tell('activity_index_pages_text17', 'activity_index_pages_text18')
      } else {
        const error = errorIsRefusal ? reply.line('error') : ''
        const applyRejectReason = reply.line('reject_reason') || error
        if (reply.flag('rejected') || error)
          setApplication(activityId, { isApplied: false, applyStatus: 'rejected', applyRejectReason })
        toast(FAILED)
      }
    } catch (error) {
      showFailure(error, FAILED)
      return
    }
    await loadBatchApplyStatus()
  }

  async function batchApplyActivities(): Promise<void> {
    if (applyingAll.value || !requireLogin()) return
    applyingAll.value = true
    try {
      if (!isKnown) await loadBatchApplyStatus()
      if (!canApplyAll())
        toast(!isKnown ? FAILED : hasJoinedAll() ? JOINED_ALL : 'activity_featured_pages_text9')
      else if (await ensureExchangeConnected(NEEDS_ACCOUNT)) await sendAllApplications()
    } finally {
      applyingAll.value = false
    }
  }

  async function sendAllApplications(): Promise<void> {
    try {
      const wish = { what: 'home_activity_batch_apply', where: WHERE }
      const send = () => sendForSure<unknown>(wish, () => activityApi.batchApply(), findAllApplications)
      const reply = fieldsOf(unwrapData(await withLoading(LOADING, send)))
      const items = reply.list('items')
      for (const item of items) {
        const result = readApplyResult(item)
        if (result) setApplication(result.activityId, result.application)
      }
      const rows = resultRows(items, reply.number('success_count'))
      if (rows.length > 0 && !isLeft()) {
        results.value = rows
        resultsShown.value = true
      } else if (rows.some((row) => row.status === 'applied')) {
        toast('activity_featured_pages_text4', { icon: 'success' })
      } else {
        toast(items.length > 0 && items.every(isAppliedResult) ? JOINED_ALL : firstRefusal(items))
      }
    } catch (error) {
      showFailure(error, FAILED)
      return
    }
    await loadBatchApplyStatus()
  }

  return {
    applying,
    applyingAll,
    canApplyAll,
    results,
    resultsShown,
    loadBatchApplyStatus,
    applyActivity,
    batchApplyActivities,
  }
}
