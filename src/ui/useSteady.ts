import { onUnmounted, ref, watch, type Ref } from 'vue'
import { useIsShown } from '@/platform/pages'

/** How long a button must have stood in its place, with the same words, before a tap can be meant for it. */
const READABLE_MS = 800
const LOOK_MS = 100
/** In px. A press makes a button slightly smaller. */
const SAME_PLACE = 2

/**
 * Whether a button has stood still and readable for a while. If it appears under a finger that is already on its way,
 * or has just changed its words, the tap isn't the user's choice.
 */
export function useSteady(button: Readonly<Ref<HTMLElement | null>>, wanted: () => boolean): Ref<boolean> {
  const isSteady = ref(false)
  let seen: Look | null = null
  let since = 0

  function look() {
    const now = performance.now()
    const current = button.value && lookAt(button.value)
    if (!current || !seen || !isSame(current, seen)) since = now
    seen = current
    isSteady.value = seen !== null && now - since >= READABLE_MS
  }

  const isShown = useIsShown()
  watch(
    [wanted, isShown],
    ([isWanted, isVisible]) => {
      seen = null
      isSteady.value = !isWanted
      keepLooking(look, isWanted && isVisible)
    },
    { immediate: true },
  )
  onUnmounted(() => keepLooking(look, false))
  return isSteady
}

const looks = new Set<() => void>()
let timer: ReturnType<typeof setInterval> | undefined

/** One timer for all: a list may have a button in every row. */
function keepLooking(look: () => void, wanted: boolean): void {
  if (wanted) looks.add(look)
  else looks.delete(look)
  if (looks.size) timer ??= setInterval(() => looks.forEach((look) => look()), LOOK_MS)
  else {
    clearInterval(timer)
    timer = undefined
  }
}

interface Look {
  words: string | null
  /** Its middle on the screen. */
  x: number
  y: number
  /** How far its surroundings are scrolled. */
  left: number
  top: number
}

/** Null while something covers it. */
function lookAt(button: HTMLElement): Look | null {
  const rect = button.getBoundingClientRect()
  const [x, y] = [rect.left + rect.width / 2, rect.top + rect.height / 2]
  const hit = document.elementFromPoint(x, y)
  if (hit && !button.contains(hit) && !hit.contains(button)) return null
  let [left, top] = [0, 0]
  for (let parent = button.parentElement; parent; parent = parent.parentElement) {
    left += parent.scrollLeft
    top += parent.scrollTop
  }
  return { words: button.textContent, x, y, left, top }
}

/** A scroll doesn't count as a move: the button goes along with the page, or stays at the foot of the screen. */
function isSame(now: Look, before: Look): boolean {
  const [x, y] = [now.x - before.x, now.y - before.y]
  const isAlong = isNear(x + now.left - before.left, y + now.top - before.top)
  return now.words === before.words && (isNear(x, y) || isAlong)
}

const isNear = (dx: number, dy: number) => Math.abs(dx) <= SAME_PLACE && Math.abs(dy) <= SAME_PLACE
