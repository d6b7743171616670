import { computed, reactive, ref, watch } from 'vue'
import { exchangeApi } from '@/api/exchange'
import { isWeexAuthExpired, ReplyError, showFailure } from '@/api/failure'
import { fieldsOf, readFlag } from '@/api/fields'
import { refusedCalls } from '@/api/refusedCalls'
import { readList } from '@/api/reply'
import { isWeexAuthEnded, renewWeexAuth } from '@/api/weexAuthorisation'
import { onStoredElsewhere, storage } from '@/platform/storage'
import { sharedAnswer } from '@/session/sharedAnswer'
import { belongsToUser, storeForUser } from '@/session/userState'
import { forgetWeexBalance, getWeexUsdtAvailable } from './weexBalance'

/** An account at WEEX that the user has bound. */
export interface WeexAccount {
  id: string
  uid: string
  loginName: string
  label: string
  /** When it was bound, if the service says so. */
  createdAt: number | null
  /** WEEX accepts the authorisation that belongs to it. */
  isActive: boolean
}

/** Whether the app can trade on the user's WEEX account; "unknown" if that can't be found out now. */
type WeexConnectionStatus = 'connected' | 'missing' | 'expired' | 'unknown'

/** Several taps in a row ask only once. */
const answer = sharedAnswer(requestAccounts, { fresh: 8000 })

/** Active accounts come first. The app shows and trades on the first one. Null if they aren't known. */
const accounts = computed(
  () =>
    answer.answer.value?.map((account, place) =>
      place === 0 && isWeexAuthEnded.value ? { ...account, isActive: false } : account,
    ) ?? null,
)
const account = computed(() => accounts.value?.[0] ?? null)
const status = computed<WeexConnectionStatus>(() => {
  if (!accounts.value) return 'unknown'
  if (!account.value) return 'missing'
  return account.value.isActive ? 'connected' : 'expired'
})

/** Whether strategies can neither trade nor close. False while that isn't known. */
const lacksAccount = computed(() => status.value === 'missing' || status.value === 'expired')

/**
 * Goes up each time an account is bound or unlinked: whatever was loaded from WEEX before that belongs to another
 * account.
 */
const changes = ref(0)

const LAST_CHANGE = 'weex_changed'
let lastChange = storage.get(LAST_CHANGE)

/** The user has bound an account, or unlinked one. In that case, `left` has the remaining ones. */
function noteChange(left?: readonly WeexAccount[]): void {
  lastChange = `${Date.now()} ${Math.random()}`
  storeForUser(LAST_CHANGE, lastChange)
  followChange(left)
}

function followChange(left?: readonly WeexAccount[]): void {
  renewWeexAuth()
  forgetWeexBalance()
  if (left) answer.keep(left)
  else answer.expire()
  changes.value++
}

onStoredElsewhere(() => {
  const change = storage.get(LAST_CHANGE)
  if (change === undefined || change === lastChange) return
  lastChange = change
  followChange()
})
belongsToUser(renewWeexAuth)

// Another phone may have unlinked the account.
watch(
  () => refusedCalls.weex,
  () => account.value && void answer.get({ force: true }).catch(() => {}),
)

const connection = reactive({
  accounts,
  account,
  status,
  lacksAccount,
  changes,
  load: answer.get,
  noteChange,
})

/** The user's account at WEEX: one state, whichever screen has learned of a change. */
export const useWeexConnection = () => connection

/** According to the service itself. WEEX may by now accept what it has refused before. */
export const mayBeAccepted = () => answer.answer.value?.[0]?.isActive === true

/** For anything that needs the account now. Tells the user if it can't be found out. */
export async function getExchangeStatus(): Promise<WeexConnectionStatus> {
  try {
    await answer.get()
    // Only WEEX itself knows whether it still accepts the authorisation.
    if (mayBeAccepted()) await getWeexUsdtAvailable()
  } catch (error) {
    if (isWeexAuthExpired(error)) return 'expired'
    if (await hasLostAccount(error)) return status.value
    showFailure(error)
    return 'unknown'
  }
  return status.value
}

/** Whether the service may have refused something because the account is gone, or its authorisation. */
export async function hasLostAccount(failure: unknown): Promise<boolean> {
  if (!(failure instanceof ReplyError)) return false
  await answer.get({ force: true }).catch(() => {})
  return isWeexAuthExpired(failure) || lacksAccount.value
}

async function requestAccounts(): Promise<readonly WeexAccount[]> {
  const rows = readList(await exchangeApi.getAccounts({ exchange: 'weex' }))
  const found = rows.flatMap((row) => readWeexAccount(row) ?? [])
  // The user may bind the next one on another phone.
  if (found.length === 0) renewWeexAuth()
  return found.sort((a, b) => Number(b.isActive) - Number(a.isActive))
}

/** Null for an account elsewhere. If it names no exchange, it is at WEEX. */
function readWeexAccount(row: unknown): WeexAccount | null {
  const field = fieldsOf(row)
  const id = field.id('id', 'account_id')
  const exchange = field.line('exchange', 'exchange_name').toLowerCase()
  if (!id || (exchange && !exchange.includes('weex'))) return null
  const status = field.line('status', 'auth_status', 'authorization_status')
  return {
    id,
    uid: field.id('exchange_uid'),
    loginName: field.line('login_name'),
    label: field.line('label'),
    createdAt: field.time('created_at'),
    isActive:
      readFlag(field.value('is_active')) !== false &&
      !/inactive|expired|revoked|unauthorized|disabled/i.test(status),
  }
}
