/*
 * Speaks the plain text of a message and keeps track of which one is being read. Each reading
 * takes a token from useLatest, and stop outdates it, so a reading that was overtaken while
 * waiting can't touch its successor.
 */
import { onScopeDispose, shallowRef, watch } from 'vue'
import { toast } from '@/platform/dialogs'
import { usePage } from '@/platform/pages'
import { NoVoiceError, speak, type Speech } from '@/platform/speech'
import { useLatest } from '@/ui/useLatest'
import type { AssistantMessage } from './messages'
import { plainAnswer } from './plainAnswer'

/** Reads one message aloud until it ends, leaves the screen, or another one starts. */
export function useReadAloud(messages: () => AssistantMessage[]) {
  const latest = useLatest()
  const spoken = shallowRef<AssistantMessage | null>(null)
  let speech: Speech | null = null

  function stop(): void {
    latest()
    speech?.stop()
    speech = null
    spoken.value = null
  }

  // A message without speakable text returns before stop, so a reading in progress goes on.
  async function read(message: AssistantMessage): Promise<void> {
    const text = plainAnswer(message.content)
    if (!text) return
    stop()
    // Taken after stop, which would outdate it at once.
    const wanted = latest()
    try {
      // Until speech is set, stop can't reach this voice, so an unwanted one is ended here.
      const begun = await speak(text)
      // The user stopped it before the voice had started.
      if (!wanted()) return begun.stop()
      speech = begun
      spoken.value = message
      await begun.ended
      if (wanted()) stop()
    } catch (error) {
      if (!wanted()) return
      stop()
      const isRefused = error instanceof NoVoiceError
      toast(isRefused ? 'index_assistant_pages_text72' : 'index_assistant_pages_text71')
    }
  }

  watch(
    () => spoken.value === null || messages().includes(spoken.value),
    (isOnScreen) => isOnScreen || stop(),
  )
  usePage().onHide(stop)
  onScopeDispose(stop)

  return { spoken, read, stop }
}
