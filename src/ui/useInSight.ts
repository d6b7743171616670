import { computed, onBeforeUnmount, onMounted, ref, watch, type Ref } from 'vue'
import { usePage } from '@/platform/pages'

/** Elements just outside the view count too, so that they are up to date when they scroll into it. */
const MARGIN = '256px 0px'

const seen = new WeakMap<Element, Ref<boolean>>()
let observer: IntersectionObserver | undefined

/** One observer for the whole app, which reports all changes of a frame together. */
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
 * Whether an element is in or near the visible part of a page that shows. Rows with live data use it, in any list, to
 * update only while somebody can see them.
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

/** Whether an element has ever come into sight: only then is its content loaded, and later renewed with the page. */
export function useSeen(element: Readonly<Ref<Element | null>>): Readonly<Ref<boolean>> {
  const isInSight = useInSight(element)
  const seen = ref(false)
  watch(isInSight, () => (seen.value = true), { once: true })
  return seen
}
