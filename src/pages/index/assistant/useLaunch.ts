import { watch } from 'vue'
import { requireLogin } from '@/account/gates'
import { growthApi } from '@/api/growth'
import { currentToken } from '@/api/session'
import { forgetLaunchPrompt, readLaunchPrompt } from '@/assistant/launchPrompt'
import { usePage } from '@/platform/pages'
import { newMessage } from './messages'
import { isNewDay, settleDay, type useConversation } from './useConversation'

interface Screen extends ReturnType<typeof useConversation> {
  ask: (question: string) => void
  /** Shows a briefing from its beginning. */
  toStart: () => void
}

/** What the assistant starts with: whatever another page has handed over, or else the day's conversation. */
export function useLaunch({ chat, show, goOn, beginAnew, reset, ask, toStart }: Screen): void {
  const page = usePage()
  let hasReported = false
  let hasAsked = false

  function greetVisitor() {
    if (chat.isAnswering) return
    if (chat.id !== null || chat.messages.length || chat.view !== 'ready') reset()
    if (hasAsked || !readLaunchPrompt()) return
    hasAsked = true
    requireLogin()
  }

  /** Whether something was handed over. It waits until it can be shown or asked. */
  async function takeLaunch(): Promise<boolean> {
    const launch = readLaunchPrompt()
    if (!launch || chat.isAnswering) return false
    if ('question' in launch && chat.view !== 'ready') {
      await goOn()
      // In the meantime, the user may have left, come back, or asked a question.
      if (chat.isAnswering || chat.view === 'loading' || !currentToken.value || !readLaunchPrompt())
        return true
    }
    forgetLaunchPrompt()
    if ('question' in launch) ask(launch.question)
    else {
      show({ id: '', messages: [newMessage('assistant', launch.briefing, 'briefing')] })
      settleDay()
      toStart()
    }
    return true
  }

  async function onShow() {
    if (!currentToken.value) return greetVisitor()
    hasAsked = false
    if (!hasReported) growthApi.reportAiAnalysisViewed().catch(() => {})
    hasReported = true
    if (chat.isAnswering || (await takeLaunch())) return
    // The user needn't know that no new conversation could be created: the first question starts one too.
    if (isNewDay()) await beginAnew().catch(() => {})
    else if (chat.view !== 'ready') await goOn()
  }

  page.onShow(onShow)
  watch(
    () => currentToken.value !== '',
    () => {
      if (!chat.isAnswering) chat.view = 'loading'
      if (page.visible.value) void onShow()
    },
  )
  // For what was handed over during an answer, and had to wait for its end.
  watch(
    () => chat.isAnswering,
    (isAnswering) => {
      if (isAnswering || !page.visible.value) return
      if (currentToken.value) void takeLaunch()
      else greetVisitor()
    },
  )
}
