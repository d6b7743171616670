import { fieldsOf } from '@/api/fields'
import type { PageUrl } from '@/platform/pageTable'
import { isSharedByOther } from '@/strategy/access/sharedRisk'
import { normalizeStrategyCard } from '@/strategy/record/card'
import { fetchStrategy } from '@/strategy/record/fetchStrategy'
import { isMartingale } from '@/strategy/record/strategyKind'
import { fetchTestedLeverage } from '@/strategy/record/testedLeverage'
import { strategyRowOf } from '@/strategy/settings/form'
import { knownSymbols } from '@/strategy/settings/openSymbols'
import { buildStartFormFromDetail, type DetailStartForm } from '@/strategy/settings/startForm'
import { sizeOrders } from './balanceShare'
import { runInTheWay, type OwnRun } from './libraryRun'
import { buildManualStartConfigUrl } from './startConfigUrl'

/** The settings with which a library strategy starts, and its current status. */
export interface StartSettings extends DetailStartForm {
  /** The record of the service. */
  row: object
  /** Another user has created it. It starts only for users who accept its risk. */
  isShared: boolean
  /** The page where a start is set up by hand. */
  editor: PageUrl | ''
  /** Its settings don't fit into `form`: saving them from there would leave an empty strategy. */
  hasOwnEditor: boolean
  /** What is wrong with the settings in `form`, as a text for the user; null if nothing is. */
  problem: string | null
  /** See `fetchTestedLeverage`. */
  testedLeverage: string
  /** The user runs it or has paused it, so a start would create a second copy. */
  run: OwnRun | null
}

/** Reads the strategy, and calculates the size of its orders. */
export async function loadStartSettings(strategyId: string, name: string): Promise<StartSettings> {
  const [reply, pairs] = await Promise.all([fetchStrategy(strategyId), knownSymbols()])
  const row = strategyRowOf(reply)
  const field = fieldsOf(row)
  const settings = buildStartFormFromDetail(reply, name, pairs)
  const { engine, form, strategyName } = settings
  const martingaleConfig = field.value('martingale_config')
  const hasOwnEditor = isMartingale(engine)
  const [testedLeverage, problem] = await Promise.all([
    fetchTestedLeverage(row),
    hasOwnEditor ? null : sizeOrders(form),
  ])
  return {
    ...settings,
    row,
    isShared: isSharedByOther(normalizeStrategyCard(row)),
    editor: buildManualStartConfigUrl({ strategyId, strategyName, engine, martingaleConfig }),
    hasOwnEditor,
    problem,
    testedLeverage,
    run: runInTheWay(row),
  }
}
