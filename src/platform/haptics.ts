/** A light tick under the finger, where the phone can. */
export function lightTick(): void {
  // Browsers on a desk, and iPhones, have none.
  navigator.vibrate?.(10)
}
