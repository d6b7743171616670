import { readonly, ref } from 'vue'

/** In ms. */
const REST_MS = 1000
/** A list that glides on after a touch scrolls in every frame. What starts later, such as a carousel, does so by itself. */
const GLIDE_MS = 150

const atRest = ref(false)
/**
 * Whether the user has touched the app since it came to the front or went back to a page, and has then left it alone
 * for a moment: no finger is on the screen, no list glides on, and no text field waits for what he types.
 */
export const isAtRest = readonly(atRest)

/** Until there is a touch, the user is looking at what he came for. */
let isTouchOver = false
let waitingSince = 0
let timer: ReturnType<typeof setTimeout> | undefined

function waitForRest(): void {
  atRest.value = false
  waitingSince = performance.now()
  clearTimeout(timer)
  if (isTouchOver) timer = setTimeout(() => (atRest.value = !isTyping()), REST_MS)
}

const isTyping = () => document.activeElement?.matches(':read-write') ?? false

const on = (types: string[], run: (event: Event) => void) =>
  types.forEach((type) => window.addEventListener(type, run, { capture: true, passive: true }))

/** The mouse and the keyboard count as well. */
export function followTouches(): void {
  on(['touchstart', 'touchend', 'touchcancel', 'mousedown', 'mouseup', 'wheel', 'keydown'], (event) => {
    const { touches, buttons }: Partial<TouchEvent & MouseEvent> = event
    isTouchOver = !touches?.length && !buttons
    waitForRest()
  })
  on(['focusin', 'focusout'], waitForRest)
  on(['scroll'], () => {
    if (performance.now() - waitingSince < GLIDE_MS) waitForRest()
  })
  // The way from the login to the home tab leads back, too.
  on(['visibilitychange', 'popstate'], () => {
    isTouchOver = false
    waitForRest()
  })
}
