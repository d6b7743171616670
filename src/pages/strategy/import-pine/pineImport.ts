import { formDraft, hasFormDraft } from '@/session/formDraft'
import { strategyApi } from '@/api/strategy'
import { $tr } from '@/locale'
import { confirm } from '@/platform/dialogs'
import { createOnce } from '@/strategy/editing/createOnce'
import { NO_EXITS } from '@/strategy/settings/exits'
import type { StrategyConfigForm } from '@/strategy/settings/form'
import { buildStrategyPayload } from '@/strategy/settings/payload'
import { ALWAYS } from '@/strategy/settings/runTime'
import { DEFAULT_START_FORM } from '@/strategy/settings/startForm'
import type { PineReport } from './pineReport'

export const PINE_VERSIONS = ['v5', 'v6'] as const

interface PineForm extends StrategyConfigForm {
  name: string
  pineSource: string
  pineVersion: (typeof PINE_VERSIONS)[number]
  /** The last check's report, even if the source has changed since. */
  report: PineReport | null
  /** Categories that the strategy's entry filters may not use. */
  restrictions: string[]
}

/** Users decide for themselves how much money goes into an order. */
const emptyForm = (): PineForm => ({
  ...DEFAULT_START_FORM,
  ...ALWAYS,
  order: { mode: 'quote', amount: '', percent: '' },
  leverage: '5',
  name: '',
  pineSource: '',
  pineVersion: 'v5',
  report: null,
  restrictions: [],
})

const PAGE = '/pages/strategy/import-pine'

export const pineDraft = formDraft(PAGE, emptyForm, 'strategy_import_pine_pages_text34')

/** Whether the form has an earlier visit's settings, which would trade too. */
export const isPineBegun = () => hasFormDraft(PAGE)
export const beginPineAnew = () => Object.assign(pineDraft.typed, emptyForm())

/** With percentages of ours, a script that has exits of its own would hardly ever get to them. */
const exitsFor = (report: PineReport | null): Pick<StrategyConfigForm, ExitSetting> =>
  report?.hasExits ? { ...NO_EXITS, exitExecutionMode: 'signal_close' } : DEFAULT_START_FORM
type ExitSetting = 'takeProfit' | 'stopLoss' | 'exitExecutionMode'

/** Takes over the result of a check. The exits follow the script, except for those that the user has set. */
export function takeReport(report: PineReport): void {
  const { typed } = pineDraft
  const before = exitsFor(typed.report)
  const { takeProfit, stopLoss, exitExecutionMode } = exitsFor(report)
  if (typed.takeProfit === before.takeProfit && typed.stopLoss === before.stopLoss)
    Object.assign(typed, { takeProfit, stopLoss })
  if (typed.exitExecutionMode === before.exitExecutionMode) typed.exitExecutionMode = exitExecutionMode
  typed.report = report
}

export const canImport = () => pineDraft.typed.pineSource.trim() !== '' && pineDraft.typed.report?.ok === true

interface NewStrategy {
  /** "" if it isn't known. */
  id: string
  restrictions: string[]
}

/** Creates a strategy from the form, one at a time. Null if that has failed. */
export async function createPineStrategy(): Promise<NewStrategy | null> {
  const { name, pineSource, pineVersion, restrictions, ...settings } = pineDraft.typed
  let made: NewStrategy | null = null
  await pineDraft.send(async () => {
    const strategy = {
      ...settings,
      engine: 'pine',
      pineSource: pineSource.trim(),
      pineVersion,
      strategyCode: '// pine strategy',
      name: name.trim() || $tr('strategy_import_pine_pages_text31'),
      description: $tr('strategy_import_pine_pages_text32', { version: pineVersion }),
    }
    made = { id: await createOnce(buildStrategyPayload(strategy)), restrictions: [...restrictions] }
  })
  return made
}

/** No screen can set these later, so if saving them fails, the user is told and may try again. */
export async function saveRestrictions({ id, restrictions }: NewStrategy): Promise<void> {
  const save = () =>
    strategyApi.saveFilterRestrictions(id, restrictions).then(
      () => true,
      () => false,
    )
  while (restrictions.length && !(await save())) {
    const again = await confirm({
      title: 'strategy_import_pine_pages_text33',
      content: 'strategy_import_pine_unrestricted',
      confirmText: '重试',
      cancelText: 'strategy_import_pine_leave_unrestricted',
    })
    if (!again) return
  }
}
