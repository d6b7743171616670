import { computed, ref, watch } from 'vue'
import { pages } from '@/platform/pages'
import { storage } from '@/platform/storage'
import { belongsToUser, storeForUser } from './userState'

/*
 * Users who trade at Bitget may need an account at WEEX, for example to join an event. They bind it on the profile tab,
 * which shows WEEX until they leave it. Neither the service nor their other phones hear of that.
 */

const PROFILE = '/pages/mine/index'
/** The phone may close the app while the user confirms the binding in the exchange's. */
const STORED = 'weex_visit'

const isWanted = ref(false)
const readAgain = () => (isWanted.value = storage.get(STORED) === true)
readAgain()
belongsToUser(readAgain, STORED)

const isThere = computed(() => pages.value.some(({ path }) => path === PROFILE))
export const isWeexVisit = computed(() => isWanted.value && isThere.value)

/** Call it right before the profile tab opens. */
export function visitWeex(): void {
  storeForUser(STORED, true)
  readAgain()
}

export function endWeexVisit(): void {
  storage.remove(STORED)
  readAgain()
}

watch(
  pages,
  (now) => {
    if (isWanted.value && now.length && !isThere.value) endWeexVisit()
  },
  { flush: 'sync', immediate: true },
)
