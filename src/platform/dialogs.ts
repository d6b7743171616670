import { reactive, readonly } from 'vue'

/**
 * Toast, loading and confirm: three layers above every page, each with a life of its own.
 * Texts may be catalogue keys: they are translated where they are shown.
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
  /** false leaves one button, for a notice. */
  showCancel?: boolean
  danger?: boolean
  /** A yes starts trading: its button waits until it could be read. */
  starts?: boolean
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
  /** The user needn't wait: he can go on while the work does. */
  canLeave?: true
}

const state = reactive({
  toast: null as null | { id: number; text: string; icon: 'none' | 'success' | 'error' },
  loading: null as null | Loading,
  questions: [] as Question[],
  choices: [] as Choice[],
})

/** What the dialog host shows. Each list changes as a whole, so that who watches it hears of every dialog. */
export const dialogs = readonly(state)

let nextId = 1
let held: Loading[] = []
let toastTimer: ReturnType<typeof setTimeout> | undefined

export function toast(text: string, { icon = 'none', duration = 2200 }: ToastOptions = {}): void {
  if (!text) return
  clearTimeout(toastTimer)
  // Without a network many calls say the same.
  if (state.toast?.text !== text || state.toast.icon !== icon) state.toast = { id: nextId++, text, icon }
  toastTimer = setTimeout(() => (state.toast = null), duration)
}

export function showLoading(title = ''): void {
  state.loading = { title }
}

/** Harmless when no loading shows. */
export function hideLoading(): void {
  state.loading = held.at(-1) ?? null
}

/** Shows a loading for the whole of some work, whatever else shows and hides one meanwhile. */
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

/** The user doesn't want to wait any longer. All work goes on. */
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
