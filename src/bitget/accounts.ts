import { computed, reactive, ref, watch } from 'vue'
import { sharedAnswer } from '@/session/sharedAnswer'
import { belongsToUser, storeForUser } from '@/session/userState'
import { bitgetApi } from '@/api/bitget'
import { refusedCalls } from '@/api/refusedCalls'
import { storage } from '@/platform/storage'
import { findBitgetAccounts, findBitgetAuthorizations, type BitgetAccount } from './account'
import { pickAuthorization } from './authorization'

const CHOICE = 'bgActiveCredentialId'
const SEVERAL = 'bgSeveralAccounts'

/** The accounts that the user has bound with API keys. An answer without a list is a failure, not "none". */
export const bitgetAccounts = sharedAnswer(
  async () => listed(findBitgetAccounts(await bitgetApi.getAccounts())),
  { fresh: 8000 },
)

/** The permissions to trade on them. */
export const bitgetAuthorizations = sharedAnswer(
  async () => listed(findBitgetAuthorizations(await bitgetApi.getCurrentAuthorizations())),
  { fresh: 8000 },
)

/** The permission that applies to an account; null if there is none, or if it isn't known. */
export const authorizationOf = (credentialId: string) =>
  pickAuthorization(bitgetAuthorizations.answer.value ?? [], credentialId)

/**
 * Call it after a change to an account. If the permissions can't be loaded now, they are unknown, not the old ones.
 */
export async function renewBitgetAuthorizations(): Promise<void> {
  bitgetAuthorizations.expire()
  await bitgetAuthorizations.get().catch(bitgetAuthorizations.forget)
}

/** Another phone may have unbound an account, and an authorisation may have ended. What can't be loaded stays. */
export const lookAtAccounts = () =>
  Promise.allSettled([bitgetAccounts.get({ force: true }), bitgetAuthorizations.get({ force: true })])
watch(
  () => refusedCalls.bitget,
  () => bitgetAccounts.answer.value && void lookAtAccounts(),
)

function listed<Row>(rows: Row[] | null): Row[] {
  if (!rows) throw new Error('the reply has no list')
  return rows
}

const choice = ref(storage.text(CHOICE))
belongsToUser(() => (choice.value = storage.text(CHOICE)), CHOICE)

/** From now on, screens for a single account show this one. */
export function chooseBitgetAccount(credentialId: string): void {
  choice.value = credentialId
  storeForUser(CHOICE, credentialId)
}

/** The wanted account if it is active, or else the first active one. An inactive account only if there is no other. */
export function pickBitgetAccount(
  accounts: readonly BitgetAccount[],
  wanted = choice.value,
): BitgetAccount | null {
  const preferred = accounts.find(({ credentialId }) => credentialId === wanted.trim())
  if (preferred?.isActive) return preferred
  return accounts.find(({ isActive }) => isActive) ?? preferred ?? accounts[0] ?? null
}

const accounts = bitgetAccounts.answer
const account = computed(() => pickBitgetAccount(accounts.value ?? []))
// What the app has picked stays, wherever the service lists an account that is bound later.
watch(account, (picked) => picked && chooseBitgetAccount(picked.credentialId))

const state = reactive({
  /** Null if they aren't known. */
  accounts,
  /** The account that the app shows and trades on. */
  account,
  /** Whether there is one to trade on; null if that isn't known. */
  isBound: computed(() => accounts.value && account.value?.isActive === true),
  /** For the `about` of everything that a screen loads from an account. */
  credentialId: computed(() => account.value?.credentialId ?? ''),
})

/** The user's accounts at Bitget, from the last answer. `useLoaded(bitgetAccounts.get)` asks for them. */
export const useBitgetAccounts = () => state

watch(accounts, (list) => list && storeForUser(SEVERAL, list.length > 1))

/**
 * With several accounts, a figure for one isn't the total. Until they are loaded, it is as it was last time, so that
 * the notes about it push nothing away.
 */
export const hasSeveralAccounts = () =>
  accounts.value ? accounts.value.length > 1 : storage.get(SEVERAL) === true

/** "Main", or the visible part of its id: "ID 123*****90". */
export function accountName({ label, credentialId }: Pick<BitgetAccount, 'label' | 'credentialId'>): string {
  const hidden = credentialId.length > 5 ? '*'.repeat(credentialId.length - 5) : ''
  return label || `ID ${hidden ? credentialId.slice(0, 3) + hidden + credentialId.slice(-2) : credentialId}`
}
