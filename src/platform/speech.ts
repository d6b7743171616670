import { getShell } from './shell'

/** A text being read aloud. */
export interface Speech {
  stop(): void
  /** Resolves when the text has been read, or the reading was stopped; rejects when the phone can't read it. */
  ended: Promise<void>
}

/** The phone has a voice, but not for this app. */
export class NoVoiceError extends Error {}

const LANGUAGE = 'zh-CN'

/** Begins to read a text aloud; rejects when the phone doesn't. */
export async function speak(text: string): Promise<Speech> {
  const native = getShell()?.speak
  if (native) return native(text, LANGUAGE)
  const voice = window.speechSynthesis
  if (!voice) throw new NoVoiceError()
  const utterance = new SpeechSynthesisUtterance(text)
  utterance.lang = LANGUAGE
  const ended = new Promise<void>((resolve, reject) => {
    utterance.addEventListener('end', () => resolve())
    utterance.addEventListener('error', ({ error }) => {
      if (error === 'canceled' || error === 'interrupted') resolve()
      else reject(error === 'not-allowed' ? new NoVoiceError() : new Error(error))
    })
  })
  voice.cancel()
  voice.speak(utterance)
  return { stop: () => voice.cancel(), ended }
}
