import { computed, ref } from 'vue'
import type { PagePath } from './pageTable'

/** The five tabs in the order of the bar. Each title is a catalogue key. */
export const TAB_ITEMS = [
  {
    key: 'home',
    title: 'composables_usetabrouter_composables_text1',
    icon: 'home',
    path: '/pages/index/index',
  },
  {
    key: 'strategy',
    title: 'composables_usetabrouter_composables_text2',
    icon: 'bars',
    path: '/pages/strategy/index',
  },
  {
    key: 'personalStrategy',
    title: 'composables_usetabrouter_composables_text5',
    icon: 'list',
    path: '/pages/strategy/personal-strategy',
  },
  {
    key: 'assistant',
    title: 'composables_usetabrouter_composables_text3',
    icon: 'chat',
    path: '/pages/index/assistant',
  },
  {
    key: 'profile',
    title: 'composables_usetabrouter_composables_text4',
    icon: 'user',
    path: '/pages/mine/index',
  },
] as const satisfies readonly { key: string; title: string; icon: string; path: PagePath }[]

export type TabItem = (typeof TAB_ITEMS)[number]
export type TabPath = TabItem['path']

/** True only for exactly a tab's path, without a query. */
export const isTabPath = (path: string): path is TabPath => TAB_ITEMS.some((item) => item.path === path)

const holds = ref(0)
export const tabBarHidden = computed(() => holds.value > 0)

/**
 * Hides the tab bar and the floating button under a popup that fills the screen, until the returned function is
 * called.
 */
export function holdTabBarHidden(): () => void {
  let held = true
  holds.value++
  return () => {
    if (held) holds.value--
    held = false
  }
}
