import { strategyApi } from '@/api/strategy'
import { normalizeStrategyCards, type StrategyCard } from './card'

type LibraryQuery = NonNullable<Parameters<typeof strategyApi.getLibrary>[0]>

/** Strategies of the library, at most as many as asked for. */
export async function fetchLibrary(
  query: LibraryQuery & { size: number },
  category: string,
): Promise<StrategyCard[]> {
  return normalizeStrategyCards(await strategyApi.getLibrary(query), category).slice(0, query.size)
}
