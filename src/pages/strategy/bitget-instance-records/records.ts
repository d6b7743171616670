/*
 * Loads one page of an instance's fills or lots and turns the reply into what a paged list needs:
 * rows, total, page size and whether more follows.
 */
import { bitgetApi } from '@/api/bitget'
import { fieldsOf } from '@/api/fields'
import { unwrapData } from '@/api/reply'
import type { BgRecordItem } from '@/bitget/records/recordCard'
import { buildFillsCard, buildLotsCard } from '@/bitget/records/tradeCards'
import type { PagedReply } from '@/ui/usePagedList'

export type RecordKind = 'fills' | 'lots'

/** A page of an instance's trades. */
export async function fetchRecords(
  kind: RecordKind,
  instanceId: string,
  page: number,
  size: number,
): Promise<PagedReply<BgRecordItem>> {
  const query = { page, page_size: size }
  const reply =
    kind === 'fills'
      ? await bitgetApi.getInstanceFills(instanceId, query)
      : await bitgetApi.getInstanceLots(instanceId, query)
  const field = fieldsOf(unwrapData(reply))
  // Rows are undefined, not an empty list, if the builder returns no card. A total marked as
  // unknown becomes null even if the reply has a number for it.
  return {
    rows: (kind === 'fills' ? buildFillsCard : buildLotsCard)(reply)?.items.slice(),
    total: field.value('total_is_unknown') === true ? null : field.number('total'),
    size: field.number('page_size') ?? undefined,
    // A "no" doesn't count if the total says otherwise.
    hasMore: field.value('has_more') === true || undefined,
  }
}
