/*
 * Keeps a list of favourite strategy ids for each user, and shows it as ids or as rows. Toggling
 * swaps the stored list for a new one with the id added at the end or taken out. For the rows,
 * each id is looked up in the library first and then among users' own strategies, and the order is
 * reversed to put the latest first.
 */
import type { Call } from '../call.ts'
import { pageOf } from '../paging.ts'
import { get, post } from '../router.ts'
import { namedLibraryStrategy } from '../strategies/listed.ts'
import { visibleStrategy } from '../strategies/marketplace.ts'
import { findOwn } from '../strategies/own.ts'
import { libraryRow, publishedRow } from '../strategies/rows.ts'
import { DEMO_ID } from '../accounts.ts'
import { worldState } from '../world.ts'

/** By user, their favourite library strategies, the latest last. */
const favourites = worldState(() => new Map<string, string[]>([[DEMO_ID, ['2001', '2008', '2012']]]))

const favouritesOf = (call: Call) => favourites(call.world).get(call.user.id) ?? []

function toggleFavourite(call: Call) {
  const { id } = call.params
  // Comes before any change, so an id that is refused here leaves the list as it was.
  if (!namedLibraryStrategy(call)) visibleStrategy(call)
  const before = favouritesOf(call)
  const liked = !before.includes(id)
  // An id that is removed and added again moves to the end: from 2001, 2008, toggling 2001 twice
  // gives 2008, 2001.
  favourites(call.world).set(call.user.id, liked ? [...before, id] : before.filter((it) => it !== id))
  return { is_favorited: liked }
}

/** Only the strategy's own record says more. */
function favouriteRow({ id, metrics, ...row }: ReturnType<typeof libraryRow | typeof publishedRow>) {
  const { name, symbol, timeframe, icon_light, icon_dark } = row
  const { total_return, win_rate, max_drawdown } = metrics
  return {
    strategy_id: id,
    name,
    symbol,
    timeframe,
    icon_light,
    icon_dark,
    total_return,
    win_rate,
    max_drawdown,
  }
}

function favouriteRows(call: Call) {
  const rows = favouritesOf(call)
    .flatMap((id) => {
      const template = namedLibraryStrategy(call, id)
      const own = findOwn(call.world, id)
      // An id found in neither place yields no row, though it stays in the stored list.
      return template ? libraryRow(call, template) : own ? publishedRow(call, own) : []
    })
    .reverse()
  const page = pageOf(call, rows)
  // Rows are cut down to the fields of the list after paging, so only those on the page are
  // converted.
  return { ...page, items: page.items.map(favouriteRow) }
}

/**
 * Ids are stored as text, but this list sends them as numbers.
 */
export const favouriteCalls = [
  get('/api/v1/strategies/favorites/ids', 'required', (call) => favouritesOf(call).map(Number)),
  get('/api/v1/strategies/favorites/list', 'required', favouriteRows),
  post('/api/v1/strategies/{id}/favorite', 'required', toggleFavourite),
]
