import type { Id } from '@/api/client'
import { fieldsOf, toWireId } from '@/api/fields'
import { unwrapList } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { inOwnLanguage } from '@/api/texts'
import { normalizeLabels } from '@/strategy/record/label'

/** A category or a label for a strategy. */
export interface Tag {
  id: Id
  name: string
}

export interface StrategyTags {
  categories: Tag[]
  /** In the order in which they show. */
  groups: { title: string; labels: Tag[] }[]
}

const GROUPS = [
  { code: 'strategy_type', title: 'strategy_wizard_strategy_type_label' },
  { code: 'market_condition', title: 'strategy_wizard_market_condition_label' },
  { code: 'holding_period', title: 'strategy_wizard_holding_period_label' },
  { code: 'difficulty', title: 'strategy_wizard_difficulty_label' },
]

/** A strategy doesn't need tags, so what can't be loaded isn't offered. */
export async function fetchStrategyTags(): Promise<StrategyTags> {
  const [categories, groups] = await Promise.all([
    strategyApi.categoryOptions().catch(() => null),
    strategyApi.labelOptions().catch(() => null),
  ])
  return readStrategyTags(categories, groups)
}

export function readStrategyTags(categories: unknown, groups: unknown): StrategyTags {
  const rows = unwrapList(groups).map((row) => fieldsOf(row))
  return {
    categories: unwrapList(categories)
      .flatMap((parent) => fieldsOf(parent).list('children'))
      .flatMap((row) => {
        const field = fieldsOf(row)
        return tagOf(field.id('id', 'category_id'), field.line(...inOwnLanguage('name'), 'code'))
      }),
    groups: GROUPS.map(({ code, title }) => {
      const labels = rows.find((field) => field.line('code') === code)?.list('labels', 'items')
      return {
        title,
        labels: normalizeLabels(labels).flatMap((label) => tagOf(label.id || label.code, label.name)),
      }
    }),
  }
}

function tagOf(id: string, name: string): Tag[] {
  const wireId = toWireId(id) as Id | undefined
  return wireId === undefined || !name ? [] : [{ id: wireId, name }]
}

/** Those of another strategy's ids that can be chosen here. */
export const offeredIds = (ids: readonly Id[] = [], tags: readonly Tag[]) =>
  tags.filter(({ id }) => ids.some((other) => String(other) === String(id))).map(({ id }) => id)
