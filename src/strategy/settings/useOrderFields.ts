import { computed } from 'vue'
import { changeOrderMode, typeOrderAmount, type OrderSize } from './orderSize'

/** A form's order size as two fields for `v-model`. The record itself only changes as a whole. */
export function useOrderFields(form: { order: OrderSize }) {
  const mode = computed({
    get: () => form.order.mode,
    set: (mode) => (form.order = changeOrderMode(form.order, mode)),
  })
  const amount = computed({
    get: () => form.order.amount,
    set: (amount) => (form.order = typeOrderAmount(form.order, amount)),
  })
  return { mode, amount }
}
