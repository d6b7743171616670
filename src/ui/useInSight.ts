import { computed, onBeforeUnmount, onMounted, ref, type Ref } from 'vue'
import { usePage } from '@/platform/pages'

/** So far from the edge an element counts as seen: who scrolls finds it up to date. */
const MARGIN = '256px 0px'

const seen = new WeakMap<Element, Ref<boolean>>()
let observer: IntersectionObserver | undefined

/** One observer for the whole app: the browser reports all changes of a frame together. */
function getObserver(): IntersectionObserver {
  observer ??= new IntersectionObserver(
    (entries) => {
      for (const { target, isIntersecting } of entries) seen.get(target)!.value = isIntersecting
    },
    { rootMargin: MARGIN, scrollMargin: MARGIN },
  )
  return observer
}

/**
 * Whether an element is in sight, or about to be, on a page that shows. A row of a list keeps itself up to date
 * by this, wherever the list stands and however it is scrolled.
 */
export function useInSight(element: Readonly<Ref<Element | null>>): Readonly<Ref<boolean>> {
  const { visible } = usePage()
  const isNear = ref(false)
  onMounted(() => {
    const target = element.value!
    seen.set(target, isNear)
    getObserver().observe(target)
    onBeforeUnmount(() => getObserver().unobserve(target))
  })
  return computed(() => visible.value && isNear.value)
}
