import { onScopeDispose, reactive, watch } from 'vue'
import { ensureSurveyForBindWeex, requireLogin } from '@/account/gates'
import { goBackBound } from '@/account/wayBack'
import { useWeexConnection } from '@/account/weexConnection'
import { takeWeexLogin } from '@/account/weexLogin'
import { untoldFailure } from '@/api/failure'
import { toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { steadyNow } from '@/platform/steadyClock'
import { useLatest } from '@/ui/useLatest'
import {
  fetchLoginReport,
  keepLoginCode,
  readKeptCode,
  refusalOf,
  requestLoginCode,
  type LoginCode,
  type LoginReport,
  type LoginStage,
} from './loginCode'

/**
 * The progress of the binding. "late": the login is confirmed, but no account has arrived; "failed": there is no code;
 * "expired": nobody has logged in with it in time; "refused": the service has said why not.
 */
export type BindingState = 'making' | LoginStage | 'late' | 'failed' | 'expired' | 'refused'

const STAGES: readonly BindingState[] = ['waiting', 'scanned', 'confirmed']

const POLL = 2500
/** In ms. Used when the user is about to confirm, or the account is about to arrive. */
const FAST_POLL = 1200
const LIFETIME = 5 * 60_000
/** In ms. The service may still accept a code for this long after its time. */
const EXTRA_TIME = 60_000
/** In ms. How long the app waits for the account of a confirmed login. */
const ARRIVAL_TIME = 5 * 60_000

/** Binds an account at WEEX, or renews its authorisation, with a code that the user scans in the exchange's app. */
export function useWeexBinding() {
  const page = usePage()
  const weex = useWeexConnection()
  /** Only the latest request counts. Replies about an earlier code, or from before a pause, change nothing. */
  const latest = useLatest()
  let timer: ReturnType<typeof setTimeout> | undefined
  /** The change of accounts that the confirmed login has caused. */
  let confirmedChange = 0
  let confirmedAt = 0

  const binding = reactive({
    /** The sheet is open. */
    open: false,
    /** The user's tap is being answered. */
    starting: false,
    state: 'making' as BindingState,
    code: null as LoginCode | null,
    validUntil: 0,
    /** The user has asked for the current status. */
    checking: false,
    /** The last call got no answer; the next one is on its way. */
    interrupted: false,
    refusal: '',
    loginName: '',
    uid: '',
    start,
    makeCode,
    checkNow: () => check({ byHand: true }),
  })

  async function start() {
    if (binding.starting || !requireLogin()) return
    binding.starting = true
    const mayBind = await ensureSurveyForBindWeex()
    binding.starting = false
    if (!mayBind || !page.visible.value) return
    binding.open = true
    if (goesOn()) void check()
    else void makeCode()
  }

  /** Whether the previous code is still useful. */
  function goesOn() {
    if (!binding.code || !STAGES.includes(binding.state) || steadyNow() >= binding.validUntil) return false
    // A confirmed code is used up. Only its account may still be on its way.
    return binding.state !== 'confirmed' || (weex.status !== 'connected' && weex.changes === confirmedChange)
  }

  async function makeCode() {
    pause()
    const wanted = latest()
    Object.assign(binding, { state: 'making', code: null, refusal: '', loginName: '', uid: '' })
    try {
      const code = await requestLoginCode()
      if (!wanted()) return
      Object.assign(binding, { state: 'waiting', code, validUntil: steadyNow() + LIFETIME })
      checkIn(POLL)
    } catch (error) {
      if (wanted()) Object.assign(binding, { state: 'failed', refusal: untoldFailure(error) })
    }
  }

  function checkIn(delay: number) {
    clearTimeout(timer)
    if (binding.open && page.visible.value) timer = setTimeout(check, delay)
  }

  /** Answers that are on their way are ignored: after a pause, a new call is answered sooner than an old one. */
  function pause() {
    clearTimeout(timer)
    latest()
    binding.checking = false
    binding.interrupted = false
  }

  async function check({ byHand = false } = {}) {
    const { code, validUntil } = binding
    if (!binding.open || !code) return
    clearTimeout(timer)
    const wanted = latest()
    // The service decides whether a code is still valid after its time.
    const isOver = steadyNow() >= validUntil
    binding.checking = byHand
    try {
      if (binding.state === 'confirmed' || binding.state === 'late') return await finish(wanted)
      const report = await fetchLoginReport(code.key)
      if (wanted()) take(report, isOver, byHand)
    } catch (error) {
      if (wanted()) takeFailure(error, isOver)
    } finally {
      if (wanted()) binding.checking = false
    }
  }

  function take({ stage, loginName, uid }: LoginReport, isOver: boolean, byHand: boolean) {
    binding.interrupted = false
    binding.loginName = loginName || binding.loginName
    binding.uid = uid || binding.uid
    // An answer never takes back what an earlier one has said.
    const reached = Math.max(0, STAGES.indexOf(binding.state), stage ? STAGES.indexOf(stage) : 0)
    if (STAGES[reached] === 'confirmed') {
      binding.state = 'confirmed'
      weex.noteChange()
      confirmedChange = weex.changes
      confirmedAt = steadyNow()
      void finish(latest())
    } else if (isOver && !byHand) {
      binding.state = 'expired'
    } else {
      if (isOver) binding.validUntil = steadyNow() + EXTRA_TIME
      binding.state = STAGES[reached] ?? 'waiting'
      checkIn(binding.state === 'scanned' ? FAST_POLL : POLL)
    }
  }

  function takeFailure(error: unknown, isOver: boolean) {
    const refusal = refusalOf(error)
    binding.interrupted = !refusal
    if (!refusal) checkIn(POLL)
    else if (isOver) binding.state = 'expired'
    else {
      Object.assign(binding, { state: 'refused', refusal })
      toast(refusal)
    }
  }

  /** The login is done, but the account may take a moment to arrive. */
  async function finish(wanted: () => boolean) {
    const found = await weex.load({ force: true }).catch(() => null)
    if (!wanted()) return
    if (!found || weex.status !== 'connected') {
      if (steadyNow() < confirmedAt + ARRIVAL_TIME) checkIn(FAST_POLL)
      else binding.state = 'late'
      return
    }
    binding.code = null
    binding.open = false
    toast('mine_index_pages_text79', { icon: 'success' })
    void goBackBound()
  }

  /** The user comes back, perhaps from the exchange's app. */
  function resume() {
    if (!binding.open) return
    if (binding.state === 'making') void makeCode()
    else if (binding.state !== 'refused') void check()
  }

  const kept = readKeptCode()
  if (kept) Object.assign(binding, kept, { open: true, state: 'waiting' })
  watch(
    () => (binding.open && STAGES.includes(binding.state) ? binding.code : null),
    (code) => keepLoginCode(code, binding.validUntil),
  )
  watch(
    () => binding.open,
    (isOpen) => isOpen || pause(),
  )
  page.onHide(pause)
  onScopeDispose(pause)
  page.onShow(() => (takeWeexLogin() ? void start() : resume()))
  return binding
}

export type WeexBinding = ReturnType<typeof useWeexBinding>
