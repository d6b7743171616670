import { belongsToUser } from '@/session/userState'
import { open } from '@/platform/pages'
import type { BitgetInstance } from './instance'

let tapped: BitgetInstance | null = null
belongsToUser(() => (tapped = null))

/** What the card that led to the page of an instance knew of it: it shows until the service has answered. */
export const tappedInstance = (id: string) => (tapped?.id === id ? tapped : null)

export function openInstance(instance: BitgetInstance): void {
  if (!instance.id) return
  tapped = instance
  const { id, plazaId } = instance
  void open('/pages/strategy/my-strategy-detail-bg', {
    instance_id: id,
    bg_strategy_id: plazaId || undefined,
  })
}
