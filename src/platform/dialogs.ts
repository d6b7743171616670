import { reactive, readonly } from 'vue'

/**
 * Toast, loading and confirm are three layers above every page, independent of each other. Their texts may be
 * catalogue keys, which are translated when they show.
 */
export interface ToastOptions {
  icon?: 'none' | 'success' | 'error'
  duration?: number
}

export interface ConfirmOptions {
  title?: string
  content?: string
  confirmText?: string
  cancelText?: string
  /** false leaves one button, for a message that needs no answer. */
  showCancel?: boolean
  danger?: boolean
  /** "Yes" starts trading, or moves money and nobody has asked for the box: its button waits until it could be read. */
  steady?: boolean
}

interface Question {
  id: number
  options: ConfirmOptions
  answer: (yes: boolean) => void
}

interface Choice {
  id: number
  title?: string
  items: string[]
  answer: (index: number | null) => void
}

interface Loading {
  title: string
  /** Users needn't wait: they can go on while the work does. */
  canLeave?: true
}

const state = reactive({
  toast: null as null | { id: number; text: string; icon: 'none' | 'success' | 'error' },
  loading: null as null | Loading,
  questions: [] as Question[],
  choices: [] as Choice[],
})

/** What the dialog host shows. Each list is replaced as a whole, so that watchers notice every dialog. */
export const dialogs = readonly(state)

let nextId = 1
let held: Loading[] = []
let toastTimer: ReturnType<typeof setTimeout> | undefined

/** Long enough to read it: a Chinese character has three bytes, and takes as long as three letters. */
const readingTime = (text: string) =>
  Math.min(8000, Math.max(2200, new TextEncoder().encode(text).length * 50))

export function toast(
  text: string,
  { icon = 'none', duration = readingTime(text) }: ToastOptions = {},
): void {
  if (!text) return
  clearTimeout(toastTimer)
  // Without a network, many calls report the same failure.
  if (state.toast?.text !== text || state.toast.icon !== icon) state.toast = { id: nextId++, text, icon }
  toastTimer = setTimeout(() => (state.toast = null), duration)
}

/** Takes a message away that isn't true any more. */
export function endToast(text: string): void {
  if (state.toast?.text === text) state.toast = null
}

export function showLoading(title = ''): void {
  state.loading = { title }
}

/** Does no harm if no loading shows. */
export function hideLoading(): void {
  state.loading = held.at(-1) ?? null
}

/** Shows a loading for as long as some work takes, whatever else shows and hides one in the meantime. */
export async function withLoading<Result>(title: string, work: () => Promise<Result>): Promise<Result> {
  const mine: Loading = { title, canLeave: true }
  held.push(mine)
  state.loading = mine
  try {
    return await work()
  } finally {
    if (held.includes(mine)) {
      held = held.filter((other) => other !== mine)
      hideLoading()
    }
  }
}

/** For users who don't want to wait any longer. All work goes on. */
export function leaveLoading(): void {
  held = []
  hideLoading()
}

/** Asks in a box above whatever is open; resolves with whether the user agreed. */
export function confirm(options: ConfirmOptions): Promise<boolean> {
  return new Promise((resolve) => {
    const id = nextId++
    const answer = (yes: boolean) => {
      state.questions = state.questions.filter((question) => question.id !== id)
      resolve(yes)
    }
    state.questions = [...state.questions, { id, options, answer }]
  })
}

/** An action sheet; resolves with the index of the chosen item, or null. */
export function chooseAction(items: string[], title?: string): Promise<number | null> {
  return new Promise((resolve) => {
    const id = nextId++
    const answer = (index: number | null) => {
      state.choices = state.choices.filter((choice) => choice.id !== id)
      resolve(index)
    }
    state.choices = [...state.choices, { id, title, items, answer }]
  })
}

/** Answers "no" to everything that is being asked. */
export function dismissDialogs(): void {
  for (const { answer } of state.questions) answer(false)
  for (const { answer } of state.choices) answer(null)
}
