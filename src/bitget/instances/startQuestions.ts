import { reactive, shallowReactive } from 'vue'
import { belongsToUser } from '@/session/userState'
import type { BitgetInstance } from './instance'
import type { StartResult } from './instanceStart'

export interface StartQuestion {
  readonly id: number
  /** With the settings that the user sees. */
  instance: BitgetInstance
  /** As he saw it before, if it has changed since then. */
  seen?: BitgetInstance
  /** He has agreed, and the app is working on it. */
  isStarting: boolean
  start: () => Promise<void>
  close: () => void
}

/** `InstancePopups` shows the first one, on whatever page the user is. */
export const startQuestions = shallowReactive<StartQuestion[]>([])
belongsToUser(() => {
  while (startQuestions[0]) startQuestions[0].close()
})

let nextId = 1

/**
 * Shows the settings with which an instance starts, for the user to confirm. That stays open until it runs, so that he
 * can try again, and sees first what has changed. `start` gives the instance if that is so.
 */
export function confirmStart(
  instance: BitgetInstance,
  seen: BitgetInstance | undefined,
  start: (seen: BitgetInstance) => Promise<StartResult>,
): Promise<StartResult> {
  return new Promise((resolve) => {
    const end = (result: StartResult) => {
      const at = startQuestions.indexOf(question)
      if (at >= 0) startQuestions.splice(at, 1)
      resolve(result)
    }
    const question: StartQuestion = reactive({
      id: nextId++,
      instance,
      seen,
      isStarting: false,
      async start() {
        question.isStarting = true
        const result = await start(question.instance)
        question.isStarting = false
        if (typeof result === 'boolean') return result ? end(true) : undefined
        if (result.status !== question.instance.status) return end(result)
        Object.assign(question, { instance: result, seen: question.instance })
      },
      close: () => end(false),
    })
    startQuestions.push(question)
  })
}
