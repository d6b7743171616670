import { belongsToUser } from '@/session/userState'
import { open } from '@/platform/pages'
import type { BitgetInstance } from './instance'

let tapped: BitgetInstance | null = null
belongsToUser(() => (tapped = null))

/** The data of the card that was tapped. It shows until the service has answered. */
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
