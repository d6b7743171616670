import { onUnmounted, ref, watch, type Ref } from 'vue'

/** So long a button must have stood where it is, with the same words, before somebody can have meant to tap it. */
const READABLE_MS = 800
const LOOK_MS = 100

/**
 * Whether a button has stood still and readable for a while. What comes under a finger that is already on its way, or
 * says something else than a moment ago, isn't what the user has chosen.
 */
export function useSteady(button: Readonly<Ref<HTMLElement | null>>, wanted: () => boolean): Ref<boolean> {
  const isSteady = ref(false)
  let seen = ''
  let since = 0

  function look() {
    const now = performance.now()
    const current = button.value ? appearanceOf(button.value) : ''
    if (current !== seen) {
      seen = current
      since = now
    }
    isSteady.value = seen !== '' && now - since >= READABLE_MS
  }

  let timer: ReturnType<typeof setInterval> | undefined
  watch(
    wanted,
    (isWanted) => {
      clearInterval(timer)
      seen = ''
      isSteady.value = !isWanted
      if (isWanted) timer = setInterval(look, LOOK_MS)
    },
    { immediate: true },
  )
  onUnmounted(() => clearInterval(timer))
  return isSteady
}

/** Its words and its middle on the page, which neither scrolling nor a press moves; empty while something covers it. */
function appearanceOf(button: HTMLElement): string {
  const { left, top, width, height } = button.getBoundingClientRect()
  let [x, y] = [left + width / 2, top + height / 2]
  const hit = document.elementFromPoint(x, y)
  if (hit && !button.contains(hit) && !hit.contains(button)) return ''
  for (let parent = button.parentElement; parent; parent = parent.parentElement) {
    x += parent.scrollLeft
    y += parent.scrollTop
  }
  return [Math.round(x), Math.round(y), button.textContent].join(' ')
}
