import { hasInjectionContext, inject, onScopeDispose, provide, shallowReactive, type InjectionKey } from 'vue'

/** Something from the service that is on screen. */
interface ShownPart {
  /** It is old, because it could not be renewed. */
  isStale(): boolean
  retry(): Promise<unknown>
}

const parts = shallowReactive(new Set<ShownPart>())

const popupKey: InjectionKey<boolean> = Symbol('popup')
/** What shows in a popup says itself how it stands. */
export const providePopup = () => provide(popupKey, true)
export const isInPopup = () => hasInjectionContext() && inject(popupKey, false)

export function noteShownPart(part: ShownPart): void {
  if (isInPopup()) return
  parts.add(part)
  onScopeDispose(() => parts.delete(part))
}

/** What of the page in sight is old. The page says it once, however much that is. */
export const staleParts = () => [...parts].filter((part) => part.isStale())
