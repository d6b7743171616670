import { computed } from 'vue'
import { currentToken } from '@/api/session'
import { useLoaded } from '@/ui/useLoaded'
import { useWeexConnection } from './weexConnection'

/** The user has no account at WEEX, or WEEX no longer accepts its authorisation. False while nobody knows. */
export function useLacksWeex() {
  const weex = useWeexConnection()
  useLoaded(weex.load, { about: () => weex.changes, when: () => currentToken.value !== '' })
  return computed(() => weex.status === 'missing' || weex.status === 'expired')
}
