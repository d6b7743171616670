import { readonly, ref } from 'vue'

const visible = ref(document.visibilityState !== 'hidden')

document.addEventListener('visibilitychange', () => {
  visible.value = document.visibilityState !== 'hidden'
})

/** Whether the user sees the app, and not another app or browser tab. */
export const foreground = readonly(visible)
