import { computed, ref } from 'vue'
import { isMissing } from '@/api/failure'
import { describeBitgetError } from '@/bitget/errors'
import { completeWith, fetchInstance, type BitgetInstance } from '@/bitget/instances/instance'
import { followInstanceChanges, withChange } from '@/bitget/instances/instanceChanges'
import { fetchInstancePositions } from '@/bitget/instances/instancePositions'
import { noteFirstMet } from '@/bitget/instances/knownInstance'
import { tappedInstance } from '@/bitget/instances/openInstance'
import { toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { DELETED } from '@/session/sharedChanges'
import { useLoaded } from '@/ui/useLoaded'

/**
 * The instance in the page's address, and what it holds. Until its record is there, the data of the tapped card shows.
 */
export function useInstance() {
  const { query } = usePage()
  const id = (query.instance_id || query.id || '').trim()
  /** On this phone or another one. */
  const isDeleted = ref(false)

  const record = useLoaded<BitgetInstance>(load, {
    initial: tappedInstance(id),
    when: () => id !== '' && !isDeleted.value,
  })
  async function load() {
    try {
      const now = await fetchInstance(id)
      if (now) noteFirstMet([now])
      return now && record.data ? completeWith(record.data, now) : now
    } catch (error) {
      if (isMissing(error)) {
        isDeleted.value = true
        toast(describeBitgetError(error, 'index_assistant_pages_text74'))
      }
      throw error
    }
  }

  const credentialId = computed(() => record.data?.credentialId ?? '')
  const fromExchange = liveAtFirst()
  const positions = useLoaded(
    (how) =>
      fetchInstancePositions(
        { id, credentialId: credentialId.value, symbol: record.data?.symbol ?? '' },
        fromExchange(how),
      ),
    { about: () => credentialId.value, when: () => credentialId.value !== '' && !isDeleted.value },
  )

  followInstanceChanges((change) => {
    if (change.id !== id) return
    const { status } = change
    if (status === DELETED) {
      isDeleted.value = true
      return
    }
    if (status && record.data) record.data = withChange(record.data, change)
    // This also drops answers that were asked for before the change.
    void record.reload()
    if (credentialId.value) void positions.reload()
  })

  return { id, record, positions, isDeleted }
}

/** What the user asks for comes from the exchange itself; later renewals use the service's copy. */
export function liveAtFirst() {
  let isFirst = true
  return ({ force }: { force: boolean }) => {
    const live = force || isFirst
    isFirst = false
    return { live }
  }
}
