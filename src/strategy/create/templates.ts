/*
 * Searches the strategy library by keyword and turns its rows into cards, and tests on the spot
 * whether a card matches a keyword.
 */
import { fieldsOf } from '@/api/fields'
import { findList } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { normalizeStrategyCard, type StrategyCard } from '@/strategy/record/card'
import { plainTextOf } from '@/ui/plainText'

const MOST = 50

/** Library strategies to start from; null if the reply doesn't say whether there are any. */
export async function fetchTemplates(keyword: string): Promise<StrategyCard[] | null> {
  const rows = findList(await strategyApi.getLibrary({ tab: 'square', page: 1, size: MOST, keyword }))
  if (!rows) return null
  const named = rows.filter((row) => fieldsOf(row).line('name', 'title', 'template_name'))
  return named.map((row) => normalizeStrategyCard(row, 'official')).filter(({ id }) => id)
}

/**
 * The line breaks keep a keyword from matching across the end of one field and the start of the
 * next. An empty keyword matches every card.
 */
export const isAbout = ({ title, description, symbol }: StrategyCard, keyword: string) =>
  `${title}\n${plainTextOf(description)}\n${symbol}`.toLowerCase().includes(keyword.toLowerCase())
