import { readonly, ref } from 'vue'

const visible = ref(document.visibilityState !== 'hidden')

document.addEventListener('visibilitychange', () => {
  visible.value = document.visibilityState !== 'hidden'
})

/** Whether the app is in front of the user, not behind another app or browser tab. */
export const foreground = readonly(visible)
