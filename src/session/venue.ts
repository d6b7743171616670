import { computed, reactive, ref } from 'vue'
import { authApi } from '@/api/auth'
import { isPlainObject, unwrapData } from '@/api/reply'
import { getToken } from '@/api/session'
import { toast } from '@/platform/dialogs'
import { storage } from '@/platform/storage'
import { fetchProfile } from './missingPassword'
import { belongsToUser } from './userState'
import { endWeexVisit, isWeexVisit } from './weexVisit'

export type Venue = 'weex' | 'bitget'

export const DEFAULT_VENUE: Venue = 'weex'
const STORED_VENUE = 'exchange_venue'

/** The exchanges, in the order in which the switch lists them. */
export const VENUE_OPTIONS: readonly { value: Venue; label: string; description: string }[] = [
  { value: 'weex', label: 'WEEX', description: 'mine_index_pages_exchangeSwitchWeexDesc' },
  { value: 'bitget', label: 'Bitget', description: 'mine_index_pages_exchangeSwitchBitgetDesc' },
]

/** Members of the service's profile that are kept here, and nowhere else. */
const SERVER_MEMBERS = {
  venue: ['current_venue', 'currentVenue'],
  ref: ['current_account_ref', 'currentAccountRef'],
  label: ['current_account_label', 'currentAccountLabel'],
  state: ['current_account_state', 'currentAccountState'],
  available: ['current_account_available', 'currentAccountAvailable'],
} as const
export const SERVER_VENUE_KEYS: readonly string[] = Object.values(SERVER_MEMBERS).flat()

const textOf = (value: unknown) => String(value ?? '').trim()
const knownVenue = (value: unknown): Venue | undefined =>
  VENUE_OPTIONS.find((option) => option.value === textOf(value).toLowerCase())?.value

export const normalizeVenue = (value: unknown): Venue => knownVenue(value) ?? DEFAULT_VENUE

/** Where the user trades. */
const own = ref(normalizeVenue(storage.get(STORED_VENUE)))
/** What the app shows. */
const venue = computed<Venue>(() => (isWeexVisit.value ? 'weex' : own.value))
/** What the service last reported or accepted. */
const serverVenue = ref<Venue | null>(null)
const accountRef = ref('')
const accountLabel = ref('')
const accountState = ref('')
const accountAvailable = ref<boolean | null>(null)

/** Goes up with each report and each log-out: an answer to an earlier question then changes nothing. */
let turn = 0
/** Reports that the service hasn't answered yet. */
let reports = 0
/** Resolves when the profile has been applied. Null until somebody asks for it, and again for the next user. */
let sync: Promise<void> | null = null

const isBitget = computed(() => venue.value === 'bitget')
const isWeex = computed(() => venue.value === 'weex')
const venueLabel = computed(
  () => VENUE_OPTIONS.find((option) => option.value === venue.value)?.label ?? venue.value,
)

function setVenue(value: unknown): Venue {
  const wanted = normalizeVenue(value)
  if (wanted !== own.value) {
    own.value = wanted
    storage.set(STORED_VENUE, wanted)
  }
  return own.value
}

/** The user's own choice: the whole app follows at once, and the service is told. */
function chooseVenue(wanted: Venue): void {
  const isSwitch = wanted !== own.value
  setVenue(wanted)
  endWeexVisit()
  // Before the profile has arrived, the service may know of another one.
  if (isSwitch || wanted !== serverVenue.value) void reportVenue(wanted, '', { silent: !isSwitch })
}

const toggleVenue = () => setVenue(isWeex.value ? 'bitget' : 'weex')

/** Takes over what a profile says about venue and account. What it doesn't mention stays. */
function applyServerProfile(profile: unknown): void {
  if (!isPlainObject(profile)) return
  const take = ([name, camelName]: readonly [string, string], use: (value: unknown) => void) => {
    const key = [name, camelName].find((key) => key in profile)
    if (key) use(profile[key])
  }
  take(SERVER_MEMBERS.ref, (value) => (accountRef.value = textOf(value)))
  take(SERVER_MEMBERS.label, (value) => (accountLabel.value = textOf(value)))
  take(SERVER_MEMBERS.state, (value) => (accountState.value = textOf(value)))
  take(SERVER_MEMBERS.available, (value) => {
    accountAvailable.value = typeof value === 'boolean' ? value : null
  })
  take(SERVER_MEMBERS.venue, (value) => {
    const known = knownVenue(value)
    if (!known && value !== null && value !== '') {
      console.warn('[exchange] 无法识别的服务端 current_venue，已忽略：', value)
    }
    serverVenue.value = known ?? null
    if (known) setVenue(known)
  })
}

/** Tells the service about a switch made here. False if it doesn't know of it. */
async function reportVenue(value: unknown, account = '', { silent = false } = {}): Promise<boolean> {
  if (!getToken()) return false
  const reported = value === null ? null : normalizeVenue(value)
  const asked = ++turn
  reports++
  try {
    const reply = await authApi.updateVenue({ venue: reported, account_ref: account.trim() })
    if (asked === turn) {
      serverVenue.value = reported
      applyServerProfile(unwrapData(reply))
    }
    return true
  } catch {
    if (!silent) toast('mine_index_pages_exchangeSyncFailed')
    return false
  } finally {
    reports--
  }
}

function applyVenueProfile(profile: unknown): void {
  sync = Promise.resolve()
  applyServerProfile(profile)
}

/**
 * Call it before asking for a profile, and give the answer to the returned function. If the user has chosen a venue in
 * the meantime, or the service was just being told of one, that choice stands.
 */
function expectProfile(): (profile: unknown) => void {
  const asked = { turn, venue: own.value, isSettled: reports === 0 }
  return (profile) => {
    if (asked.isSettled && asked.turn === turn && asked.venue === own.value) applyVenueProfile(profile)
  }
}

/** Asks once per user, unless the login has already brought the profile. */
function ensureProfileSynced(): Promise<void> {
  if (!getToken()) return Promise.resolve()
  sync ??= syncProfile()
  return sync
}

async function syncProfile(): Promise<void> {
  const adopt = expectProfile()
  try {
    adopt(await fetchProfile())
  } catch {
    // The stored venue stays.
  }
}

function readAgain(): void {
  turn++
  sync = null
  own.value = normalizeVenue(storage.get(STORED_VENUE))
  serverVenue.value = null
  accountRef.value = accountLabel.value = accountState.value = ''
  accountAvailable.value = null
}
belongsToUser(readAgain, STORED_VENUE)

const exchange = reactive({
  venue,
  serverVenue,
  accountRef,
  accountLabel,
  accountState,
  accountAvailable,
  isBitget,
  isWeex,
  venueLabel,
  setVenue,
  chooseVenue,
  toggleVenue,
  applyServerProfile,
  applyVenueProfile,
  expectProfile,
  reportVenue,
  ensureProfileSynced,
})

/** The exchange that the app shows, and the account there that the service trades on. */
export const useExchangeStore = () => exchange
