import { defineAsyncComponent, defineComponent, h, onMounted, type Component } from 'vue'
import { withTexts } from '@/locale'
import { fetchAhead, soon, whenIdle } from '@/platform/system'

const TRY_AGAIN = 2000

type Load<Type> = () => Promise<{ default: Type }>

/** Tries again until there is a network. */
const untilLoaded = <Type extends Component>(loader: Load<Type>, loadingComponent?: Component) =>
  defineAsyncComponent({
    loader,
    loadingComponent,
    delay: 0,
    onError: (_error, retry, _fail, tries) => setTimeout(retry, tries * TRY_AGAIN),
  })

/** A component that the first screen can do without: it comes when the app has nothing better to do, or `soon`. */
export const lateComponent = <Type extends Component>(load: Load<Type>, when = whenIdle): Type =>
  restOfHome(() => withTexts(load), when)

/**
 * For something that only some users see on a first screen. It comes at once, and the other component keeps its place
 * until then.
 */
export const placedComponent = <Type extends Component>(load: Load<Type>, meanwhile: Component): Type =>
  untilLoaded(() => withTexts(load), meanwhile) as unknown as Type

/** For what the home tab shows next: its texts have come with the page. */
export const restOfHome = <Type extends Component>(load: Load<Type>, when = soon): Type =>
  untilLoaded(async () => {
    await new Promise<void>((resolve) => when(resolve))
    return load()
  }) as unknown as Type

/**
 * A popup whose code comes after its screen, at the latest when it opens. It is used like the popup itself; `show` or
 * `modelValue` says whether it is open.
 */
export function lazyPopup<Popup extends Component>(load: Load<Popup>): Popup {
  const Loaded = untilLoaded(() => withTexts(load))
  let isOnItsWay = false
  const LazyPopup = defineComponent({
    inheritAttrs: false,
    setup(_, { attrs, slots }) {
      let opened = false
      onMounted(() => {
        if (!isOnItsWay) fetchAhead(load)
        isOnItsWay = true
      })
      return () => {
        opened ||= Boolean(attrs.show ?? attrs.modelValue)
        return opened ? h(Loaded, attrs, slots) : null
      }
    },
  })
  return LazyPopup as unknown as Popup
}
