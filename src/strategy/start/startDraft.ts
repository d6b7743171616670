import { storeForUser } from '@/account/userState'
import { isPlainObject } from '@/api/reply'
import { back, pages, redirect } from '@/platform/pages'
import { storage } from '@/platform/storage'
import type { StrategyConfigForm } from '@/strategy/settings/form'
import type { GridRange } from '@/strategy/settings/formRules'

/** How far the user is with setting a start up: after a reload, or after the assessment, he goes on from there. */
interface StartDraft {
  strategyId: string
  step: number
  config: StrategyConfigForm
  range: GridRange
  acceptsSharedRisk: boolean
}

const KEY = 'start-strategy-draft'

/** Nothing for any other strategy. */
export function readStartDraft(strategyId: string): StartDraft | null {
  const draft = storage.get(KEY) as StartDraft | undefined
  const isWhole = isPlainObject(draft) && isPlainObject(draft.config) && isPlainObject(draft.range)
  return isWhole && strategyId !== '' && draft.strategyId === strategyId ? draft : null
}

export const keepStartDraft = (draft: StartDraft) => storeForUser(KEY, draft)
export const forgetStartDraft = () => storage.remove(KEY)

/** Leads back to the page where the user was setting up this start; false when he was on none. */
export async function returnToStartPage(strategyId: string): Promise<boolean> {
  if (!readStartDraft(strategyId)) return false
  const path = '/pages/strategy/start-strategy'
  const at = pages.value.findIndex((page) => page.path === path && page.query.id === strategyId)
  const above = pages.value.length - 1 - at
  // After a reload the page is no longer there, only what was typed.
  await (at < 0 ? redirect(path, { id: strategyId }) : back(above))
  return true
}
