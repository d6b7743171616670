import { confirm, type ConfirmOptions } from '@/platform/dialogs'
import { belongsToUser } from '@/session/userState'
import { useExchangeStore } from '@/session/venue'
import { visitWeex } from '@/session/weexVisit'
import { goToProfileOnWay } from './wayBack'
import { useWeexConnection } from './weexConnection'

let isWanted = false
belongsToUser(() => (isWanted = false))

interface Way {
  /** The user wants a strategy of WEEX, which shows only there. */
  stays?: boolean
  /** What to ask first. Who trades at Bitget is always asked, and whether to go to WEEX. */
  question?: ConfirmOptions
}

/**
 * Goes to the profile tab, from any screen, where users connect their account at WEEX. Who trades at Bitget is back
 * there once he leaves the tab, unless he `stays`. False if he would rather not go.
 */
export async function goToWeexAccount({ stays = false, question }: Way = {}): Promise<boolean> {
  const exchange = useExchangeStore()
  await exchange.ensureProfileSynced()
  const { isBitget } = exchange
  const asked = isBitget ? { ...question, ...(stays ? TO_STAY : TO_VISIT) } : question
  if (asked && !(await confirm(asked))) return false
  if (isBitget && stays) exchange.chooseVenue('weex')
  else if (isBitget) visitWeex()
  return goToProfileOnWay()
}

const TO_VISIT = {
  title: 'weex_way_title',
  content: 'weex_way_visit',
  confirmText: 'utils_exchangegate_utils_text3',
}
const TO_STAY = { ...TO_VISIT, content: 'weex_way_stay' }

/** The same place, with the code for logging in at WEEX open. */
export async function goToWeexLogin(way?: Way): Promise<boolean> {
  isWanted = true
  const goes = await goToWeexAccount(way)
  if (!goes) isWanted = false
  return goes
}

/** For the button that leads there: renew the authorisation, or connect an account. */
export const weexLoginText = () =>
  useWeexConnection().status === 'expired' ? 'mine_index_pages_text63' : 'utils_exchangegate_utils_text3'

/** Whether the user came to the profile tab for that. True only once. */
export function takeWeexLogin(): boolean {
  const wasWanted = isWanted
  isWanted = false
  return wasWanted
}
