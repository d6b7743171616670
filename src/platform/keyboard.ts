/**
 * Some phones lay the keyboard over the page instead of making the page smaller, which hides its lower part. There,
 * the app's frame keeps to the visible part, by the two lengths set here.
 */
export function keepAboveKeyboard(): void {
  const inSight = window.visualViewport
  if (!inSight) return
  const page = document.documentElement

  function fit(event: Event) {
    // Users who have zoomed in see less of the page too, and want it that way.
    const covered = inSight!.scale > 1 ? 0 : Math.max(0, page.clientHeight - inSight!.height)
    page.style.setProperty('--covered', `${covered}px`)
    page.style.setProperty('--panned', `${covered && inSight!.offsetTop}px`)
    if (covered && event.type === 'resize') document.activeElement?.scrollIntoView({ block: 'nearest' })
  }
  inSight.addEventListener('resize', fit)
  inSight.addEventListener('scroll', fit)
}
