import { ref } from 'vue'
import { isMissing } from '@/api/failure'
import { usePage } from '@/platform/pages'
import { useLoaded } from '@/ui/useLoaded'

/** For a page about one activity or banner, named by its `id`. `isGone` says that the service no longer has it. */
export function useOwnPage<Item>(fetch: (id: string) => Promise<Item | null>) {
  const id = usePage().query.id ?? ''
  const isGone = ref(id === '')

  async function load(): Promise<Item | null> {
    try {
      return await fetch(id)
    } catch (error) {
      isGone.value = isMissing(error)
      throw error
    }
  }

  return { isGone, item: useLoaded(load, { whenShown: 'missing', when: () => !isGone.value }) }
}
