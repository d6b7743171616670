import { computed, reactive, ref } from 'vue'
import { sharedAnswer } from '@/session/sharedAnswer'
import { belongsToUser, storeForUser } from '@/session/userState'
import { bitgetApi } from '@/api/bitget'
import { storage } from '@/platform/storage'
import { findBitgetAccounts, findBitgetAuthorizations, type BitgetAccount } from './account'
import { pickAuthorization } from './authorization'

const CHOICE = 'bgActiveCredentialId'

/** The API-key accounts that the user has bound; an answer without a list is a failure, not "none". */
export const bitgetAccounts = sharedAnswer(
  async () => listed(findBitgetAccounts(await bitgetApi.getAccounts())),
  { fresh: 8000 },
)

/** The leave to trade on each of them. */
export const bitgetAuthorizations = sharedAnswer(
  async () => listed(findBitgetAuthorizations(await bitgetApi.getCurrentAuthorizations())),
  { fresh: 8000 },
)

/** The one that counts for an account; null where it has none, or nobody knows. */
export const authorizationOf = (credentialId: string) =>
  pickAuthorization(bitgetAuthorizations.answer.value ?? [], credentialId)

/** After a change of an account. What can't be asked for now is unknown, not as it was. */
export async function renewBitgetAuthorizations(): Promise<void> {
  bitgetAuthorizations.expire()
  await bitgetAuthorizations.get().catch(bitgetAuthorizations.forget)
}

function listed<Row>(rows: Row[] | null): Row[] {
  if (!rows) throw new Error('the reply has no list')
  return rows
}

const choice = ref(storage.text(CHOICE))
belongsToUser(() => (choice.value = ''))

/** Its account is shown from now on wherever one account is. */
export function chooseBitgetAccount(credentialId: string): void {
  choice.value = credentialId
  storeForUser(CHOICE, credentialId)
}

/** The wanted account if it is active, else the first that is; an inactive one only where there is no other. */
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

const state = reactive({
  /** Null while nobody knows. */
  accounts,
  /** The one that is shown and traded on. */
  account,
  /** Whether there is one to trade on; null while nobody knows. */
  isBound: computed(() => accounts.value && account.value?.isActive === true),
  /** What a screen loads from an account is `about` this. */
  credentialId: computed(() => account.value?.credentialId ?? ''),
})

/** The user's accounts at Bitget, as last answered. `useLoaded(bitgetAccounts.get)` asks. */
export const useBitgetAccounts = () => state

/** A figure of one account isn't that of all. */
export const hasSeveralAccounts = () => (accounts.value?.length ?? 0) > 1

/** "Main", or what can be shown of its id: "ID 123*****90". */
export function accountName({ label, credentialId }: Pick<BitgetAccount, 'label' | 'credentialId'>): string {
  const hidden = credentialId.length > 5 ? '*'.repeat(credentialId.length - 5) : ''
  return label || `ID ${hidden ? credentialId.slice(0, 3) + hidden + credentialId.slice(-2) : credentialId}`
}
