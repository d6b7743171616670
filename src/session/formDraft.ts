import { reactive, ref, watch } from 'vue'
import { isPlainObject } from '@/api/reply'
import type { PagePath } from '@/platform/pageTable'
import { storage } from '@/platform/storage'
import { useSubmission } from './useSubmission'
import { belongsToUser, storeForUser, userStateVersion } from './userState'

const PREFIX = 'draft:'
const keyOf = (page: PagePath) => `${PREFIX}${page}`

/** For each page that has been loaded: takes over into its form what is stored. */
const loaded = new Map<string, () => void>()

/** Forgets what was typed in all forms except those of these pages. */
export function forgetFormDrafts(except: readonly PagePath[] = []): void {
  const kept = new Set(except.map(keyOf))
  const stored = storage.entries().map(({ key }) => key)
  storage.remove(...stored.filter((key) => key.startsWith(PREFIX) && !kept.has(key)))
  for (const [key, readAgain] of loaded) if (!kept.has(key)) readAgain()
}

/** Whether the user has started on a page's form and not sent it yet. */
export const hasFormDraft = (page: PagePath) => storage.get(keyOf(page)) !== undefined

/**
 * A page's form that loses nothing: what the user types stays until it has been sent, through failures, reloads and
 * visits to other pages. Make it once, in a module, so that a page that opens again during the sending shows that.
 */
export function formDraft<Form extends object>(page: PagePath, empty: () => Form, fallback: string) {
  const key = keyOf(page)
  const typed = reactive(readDraft(empty(), storage.get(key))) as Form
  const isSent = ref(false)
  const { sending, problem, submit } = useSubmission(fallback)

  watch(typed, () => {
    if (JSON.stringify(typed) === JSON.stringify(empty())) storage.remove(key)
    else storeForUser(key, typed)
  })

  function readAgain() {
    Object.assign(typed, readDraft(empty(), storage.get(key)))
    problem.value = ''
    isSent.value = false
  }
  loaded.set(key, readAgain)
  belongsToUser(readAgain, key)

  const send = (run: () => Promise<unknown>) =>
    submit(async () => {
      const user = userStateVersion.value
      await run()
      // By now another user may be signed in, whose form is left alone.
      if (user !== userStateVersion.value) return
      Object.assign(typed, empty())
      isSent.value = true
    })

  return { typed, sending, problem, isSent, send }
}

/** An earlier version may have kept other fields, or other types of values. */
export function readDraft<Form extends object>(empty: Form, stored: unknown): Form {
  const kept = isPlainObject(stored) ? stored : {}
  const fields = Object.entries(empty).map(([name, value]) => [
    name,
    isAlike(kept[name], value) ? kept[name] : value,
  ])
  return Object.fromEntries(fields) as Form
}

const isAlike = (one: unknown, other: unknown) =>
  typeof one === typeof other && Array.isArray(one) === Array.isArray(other)
