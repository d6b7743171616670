import { getShell } from './shell'

/** A text being read aloud. */
export interface Speech {
  stop(): void
  /** Resolves when the text has been read or the reading was stopped; rejects if the phone can't read it. */
  ended: Promise<void>
}

/** The phone has a voice, but the app may not use it. */
export class NoVoiceError extends Error {}

const LANGUAGE = 'zh-CN'

/** Starts to read a text aloud; rejects if the phone can't. */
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
