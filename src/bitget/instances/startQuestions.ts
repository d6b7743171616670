import { reactive, shallowReactive } from 'vue'
import { belongsToUser } from '@/session/userState'
import type { BitgetInstance } from './instance'

/** Shows the settings with which an instance would start, for the user to confirm. */
export interface StartQuestion {
  readonly id: number
  /** With the settings that the user sees. */
  instance: BitgetInstance
  /** As he saw it before, if it has changed since then. */
  seen?: BitgetInstance
  /** He has agreed, and the app is working on it. */
  isStarting: boolean
  start: () => void
  close: () => void
  /** Waits for the user to answer, each time that it is called. False once the question is closed. */
  agrees: () => Promise<boolean>
  showChanged: (now: BitgetInstance) => void
}

/** `InstancePopups` shows the first one, on whatever page the user is. */
export const startQuestions = shallowReactive<StartQuestion[]>([])
belongsToUser(() => {
  while (startQuestions[0]) startQuestions[0].close()
})

let nextId = 1

/** It stays open until `close`. */
export function openStartQuestion(instance: BitgetInstance, seen?: BitgetInstance): StartQuestion {
  let answer: ((agrees: boolean) => void) | undefined
  const question: StartQuestion = reactive({
    id: nextId++,
    instance,
    seen,
    isStarting: false,
    start() {
      question.isStarting = true
      answer?.(true)
    },
    close() {
      question.isStarting = false
      const at = startQuestions.indexOf(question)
      if (at >= 0) startQuestions.splice(at, 1)
      answer?.(false)
    },
    agrees() {
      question.isStarting = false
      return new Promise<boolean>((resolve) => {
        answer = resolve
        if (!startQuestions.includes(question)) resolve(false)
      })
    },
    showChanged: (now) => void Object.assign(question, { instance: now, seen: question.instance }),
  })
  startQuestions.push(question)
  return question
}
