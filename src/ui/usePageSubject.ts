import { ref } from 'vue'
import { isMissing } from '@/api/failure'
import { usePage } from '@/platform/pages'
import { useLoaded, type LoadedOptions } from './useLoaded'

/**
 * The one thing that a page is about, such as the message that its address names. `isGone` says that the service
 * doesn't have it, or that the address names none: then a retry is of no use.
 */
export function usePageSubject<Item>(
  fetch: (id: string) => Promise<Item | null | undefined>,
  { id = usePage().query.id ?? '', ...options }: { id?: string } & LoadedOptions<Item> = {},
) {
  const isGone = ref(id === '')

  async function load(): Promise<Item | null | undefined> {
    try {
      const item = await fetch(id)
      isGone.value = false
      return item
    } catch (error) {
      isGone.value = isMissing(error)
      throw error
    }
  }

  return { isGone, item: useLoaded(load, { whenShown: 'missing', when: () => id !== '', ...options }) }
}
