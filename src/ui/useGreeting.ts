import { onScopeDispose, ref, shallowReactive, shallowRef, watch, type Ref } from 'vue'
import { isAtRest } from '@/platform/rest'
import { useInSight } from './useInSight'
import { useUncovered } from './useUncovered'

interface Greeting {
  uncovered: Readonly<Ref<boolean>>
  offer: number
}

/** A greeting whose page is hidden or covered doesn't hold up the others. */
const queue = shallowRef<readonly Greeting[]>([])
const dangers = shallowReactive(new Set<Readonly<Ref<boolean>>>())
let hadOffer = false

/** For a notice of danger: as long as it is in sight, no greeting opens. */
export function holdGreetings(notice: Readonly<Ref<Element | null>>): void {
  const isInSight = useInSight(notice)
  dangers.add(isInSight)
  onScopeDispose(() => dangers.delete(isInSight))
}

const mayOpen = () => isAtRest.value && ![...dangers].some((isInSight) => isInSight.value)

/** The first one that waits, or is open. Among offers, the lowest number goes first. */
function findNext(): Greeting | undefined {
  const [first, ...others] = queue.value.filter(({ uncovered }) => uncovered.value)
  const isBetter = (one: Greeting, other: Greeting) => one.offer > 0 && one.offer < other.offer
  return others.reduce((best, other) => (isBetter(other, best!) ? other : best), first)
}

/**
 * For a popup that opens by itself: after `greet()` it waits until its page shows, nothing else is open there, and the
 * user has touched the app and left it alone for a moment. Greetings come one after the other.
 *
 * Of those with an `offer`, only one opens until the app starts again. If several wait, the lowest number goes first.
 */
export function useGreeting({ offer = 0 } = {}) {
  const uncovered = useUncovered()
  const show = ref(false)
  const greeting = { uncovered, offer }

  const leave = () => {
    queue.value = queue.value.filter((other) => other !== greeting)
  }
  const isNext = () => mayOpen() && findNext() === greeting

  watch(isNext, (next) => {
    if (!next) return
    show.value = true
    if (!offer) return
    hadOffer = true
    queue.value = queue.value.filter((other) => other === greeting || !other.offer)
  })
  watch(show, (open) => {
    if (!open) leave()
  })
  onScopeDispose(leave)

  return {
    show,
    greet() {
      if (queue.value.includes(greeting) || (offer && hadOffer)) return
      queue.value = [...queue.value, greeting]
    },
    withdraw() {
      show.value = false
      leave()
    },
  }
}
