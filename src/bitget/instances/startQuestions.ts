import { reactive, shallowReactive } from 'vue'
import { toast } from '@/platform/dialogs'
import { beginAttempt, type Attempt } from '@/session/attempt'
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
  /** The user closes it. As long as nothing was sent, that calls off what he has agreed to. */
  leave: () => void
  /** Waits for the user to agree, each time that it is called. Null once the question is closed. */
  agrees: () => Promise<Attempt | null>
  /** Opens it again if the user has closed it meanwhile. */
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
  let answer: ((attempt: Attempt | null) => void) | undefined
  let attempt: Attempt
  const question: StartQuestion = reactive({
    id: nextId++,
    instance,
    seen,
    isStarting: false,
    start() {
      question.isStarting = true
      attempt = beginAttempt()
      answer?.(attempt)
    },
    close() {
      question.isStarting = false
      const at = startQuestions.indexOf(question)
      if (at >= 0) startQuestions.splice(at, 1)
      answer?.(null)
    },
    leave() {
      if (question.isStarting && attempt.callOff()) toast('bg_start_called_off')
      question.close()
    },
    agrees() {
      question.isStarting = false
      return new Promise((resolve) => {
        answer = resolve
        if (!startQuestions.includes(question)) resolve(null)
      })
    },
    showChanged(now) {
      Object.assign(question, { instance: now, seen: question.instance })
      if (!startQuestions.includes(question)) startQuestions.push(question)
    },
  })
  startQuestions.push(question)
  return question
}
