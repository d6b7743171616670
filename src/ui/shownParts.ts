import { hasInjectionContext, inject, onScopeDispose, provide, shallowReactive, type InjectionKey } from 'vue'

/** Something from the service that is on screen. */
interface ShownPart {
  /** It is out of date, because renewing it failed. */
  isStale(): boolean
  hasFailed(): boolean
  /** What renewing it has failed with. */
  error(): unknown
  retry(): Promise<unknown>
}

const parts = shallowReactive(new Set<ShownPart>())

const popupKey: InjectionKey<boolean> = Symbol('popup')
/** A popup's own content says by itself how it is doing. */
export const providePopup = () => provide(popupKey, true)
export const isInPopup = () => hasInjectionContext() && inject(popupKey, false)

export function noteShownPart(part: ShownPart): void {
  if (isInPopup()) return
  parts.add(part)
  onScopeDispose(() => parts.delete(part))
}

/** Whether anything on the page in sight could not be loaded. */
export const hasFailedPart = () => [...parts].some((part) => part.hasFailed())

/** What is out of date on the page in sight. The page says so once, however much it is. */
export const staleParts = () => [...parts].filter((part) => part.isStale())
