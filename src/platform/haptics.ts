/** A light tick under the finger, on phones that can do that. */
export function lightTick(): void {
  // Desktop browsers and iPhones can't.
  navigator.vibrate?.(10)
}
