import { open } from '@/platform/pages'
import { fetchStrategyKind, type StrategyKind } from '@/strategy/record/strategyKind'

export const EDITORS = {
  'range-grid': '/pages/strategy/range-grid-edit',
  martingale: '/pages/strategy/martingale-edit',
  other: '/pages/strategy/edit-strategy',
} as const

interface EditedStrategy {
  id: string
  title: string
  /** Lists don't have this. Then the service is asked. */
  kind?: StrategyKind
}

/** Opens the editor for this kind of strategy. If the kind can't be read now, the wizard's page finds it out later. */
export async function openEditor({ id, title, kind }: EditedStrategy): Promise<void> {
  const known = kind ?? (await fetchStrategyKind(id).catch(() => 'other' as const))
  await open(EDITORS[known], { id, name: title })
}
