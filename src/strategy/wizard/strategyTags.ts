/*
 * Loads the categories and labels that can be given to a strategy, and brings both into the shape
 * of `Tag`. `fetchStrategyTags` requests the two lists side by side and passes them to
 * `readStrategyTags`, which makes no request itself and so also works on plain data. A list that
 * couldn't be loaded arrives there as null.
 */
import type { Id } from '@/api/client'
import { showFailure } from '@/api/failure'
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

/**
 * The result follows this list and not the reply: its order is the order on screen, and a group
 * with another code is left out.
 */
const GROUPS = [
  { code: 'strategy_type', title: 'strategy_wizard_strategy_type_label' },
  { code: 'market_condition', title: 'strategy_wizard_market_condition_label' },
  { code: 'holding_period', title: 'strategy_wizard_holding_period_label' },
  { code: 'difficulty', title: 'strategy_wizard_difficulty_label' },
]

/** The wizard goes on without a list that can't be loaded, but the user hears why something isn't offered. */
export const orTell = <List>(list: Promise<List>): Promise<List | null> =>
  list.catch((error: unknown) => {
    showFailure(error)
    return null
  })

export async function fetchStrategyTags(): Promise<StrategyTags> {
  // Each request has its own `orTell`, because a single rejection would make `Promise.all` drop
  // the other list too.
  const [categories, groups] = await Promise.all([
    orTell(strategyApi.categoryOptions()),
    orTell(strategyApi.labelOptions()),
  ])
  return readStrategyTags(categories, groups)
}

export function readStrategyTags(categories: unknown, groups: unknown): StrategyTags {
  const rows = unwrapList(groups).map((row) => fieldsOf(row))
  // Only the children of the top categories are offered, never the top categories themselves.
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

/**
 * Gives a list of one or none, so that `flatMap` drops an entry without a name or without an id
 * that can be sent.
 */
function tagOf(id: string, name: string): Tag[] {
  const wireId = toWireId(id) as Id | undefined
  return wireId === undefined || !name ? [] : [{ id: wireId, name }]
}

/** Those of another strategy's ids that can be chosen here. */
export const offeredIds = (ids: readonly Id[] = [], tags: readonly Tag[]) =>
  tags.filter(({ id }) => ids.some((other) => String(other) === String(id))).map(({ id }) => id)
