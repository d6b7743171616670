/**
 * Phones that lay the keyboard over the page, instead of making the page smaller, would hide its lower part. There
 * the app's frame keeps to what is in sight, by the two lengths that this sets.
 */
export function keepAboveKeyboard(): void {
  const inSight = window.visualViewport
  if (!inSight) return
  const page = document.documentElement

  function fit(event: Event) {
    // Who has zoomed in sees less of the page too, and wants it so.
    const covered = inSight!.scale > 1 ? 0 : Math.max(0, page.clientHeight - inSight!.height)
    page.style.setProperty('--covered', `${covered}px`)
    page.style.setProperty('--panned', `${covered && inSight!.offsetTop}px`)
    if (covered && event.type === 'resize') document.activeElement?.scrollIntoView({ block: 'nearest' })
  }
  inSight.addEventListener('resize', fit)
  inSight.addEventListener('scroll', fit)
}
