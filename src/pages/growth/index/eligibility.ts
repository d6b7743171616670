import { fieldsOf, readFlag } from '@/api/fields'
import { growthApi } from '@/api/growth'
import { unwrapData } from '@/api/reply'

/** Whether the service keeps the user out of some tasks, and why. */
export async function fetchEligibility() {
  const field = fieldsOf(unwrapData(await growthApi.getEligibility()))
  return { isRefused: readFlag(field.value('eligible')) === false, why: field.line('message') }
}
