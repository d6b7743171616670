import { computed, reactive, ref } from 'vue'
import { exchangeApi } from '@/api/exchange'
import { isWeexAuthExpired, showFailure } from '@/api/failure'
import { fieldsOf, readFlag } from '@/api/fields'
import { findList } from '@/api/reply'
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
  /** WEEX accepts the authorisation that it was bound with. */
  isActive: boolean
}

/** Whether the app can trade on the user's WEEX account; "unknown" when that can't be found out now. */
type WeexConnectionStatus = 'connected' | 'missing' | 'expired' | 'unknown'

/** A burst of taps asks once. */
const answer = sharedAnswer(requestAccounts, { fresh: 8000 })

/** The active ones first: the first of all is the one that the app shows and trades on. Null while nobody knows. */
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

/** Strategies can neither trade nor close. False while nobody knows. */
const lacksAccount = computed(() => status.value === 'missing' || status.value === 'expired')

/** Rises with each binding and unlinking: what was loaded from WEEX before them is another account's. */
const changes = ref(0)

const LAST_CHANGE = 'weex_changed'
let lastChange = storage.get(LAST_CHANGE)

/** The user has bound an account, or unlinked one, after which he has the given ones. */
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

/** As far as the service itself knows. What WEEX has refused before, it may accept by now. */
export const mayBeAccepted = () => answer.answer.value?.[0]?.isActive === true

/** For what needs the account now. Tells the user when it can't be found out. */
export async function getExchangeStatus(): Promise<WeexConnectionStatus> {
  try {
    await answer.get()
    // Only WEEX itself knows whether it still accepts the authorisation.
    if (mayBeAccepted()) await getWeexUsdtAvailable()
  } catch (error) {
    if (isWeexAuthExpired(error)) return 'expired'
    showFailure(error)
    return 'unknown'
  }
  return status.value
}

async function requestAccounts(): Promise<readonly WeexAccount[]> {
  const rows = findList(await exchangeApi.getAccounts({ exchange: 'weex' }))
  if (!rows) throw new Error('the reply has no list')
  const found = rows.flatMap((row) => readWeexAccount(row) ?? [])
  // The next one may be bound on another phone.
  if (found.length === 0) renewWeexAuth()
  return found.sort((a, b) => Number(b.isActive) - Number(a.isActive))
}

/** Null for an account elsewhere. One that names no exchange is one at WEEX. */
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
    isActive:
      readFlag(field.value('is_active')) !== false &&
      !/inactive|expired|revoked|unauthorized|disabled/i.test(status),
  }
}
