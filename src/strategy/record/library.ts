import { findList } from '@/api/reply'
import { strategyApi } from '@/api/strategy'
import { normalizeStrategyCards, type StrategyCard } from './card'

type LibraryQuery = NonNullable<Parameters<typeof strategyApi.getLibrary>[0]>

/** Strategies from the library, at most this many; null if the reply doesn't say whether there are any. */
export async function fetchLibrary(
  query: LibraryQuery & { size: number },
  category: string,
): Promise<StrategyCard[] | null> {
  const rows = findList(await strategyApi.getLibrary(query))
  return rows && normalizeStrategyCards(rows, category).slice(0, query.size)
}
