import { watch } from 'vue'
import { requireLogin } from '@/account/gates'
import { growthApi } from '@/api/growth'
import { currentToken } from '@/api/session'
import { forgetLaunchPrompt, readLaunchPrompt } from '@/assistant/launchPrompt'
import { usePage } from '@/platform/pages'
import { newMessage } from './messages'
import { isNewDay, type useConversation } from './useConversation'

interface Screen extends ReturnType<typeof useConversation> {
  ask: (question: string) => Promise<void>
  /** A briefing is read from its beginning. */
  toStart: () => void
}

/** What the assistant begins with when it shows: what another page has handed over, else the day's conversation. */
export function useLaunch({ chat, show, begin, reset, ask, toStart }: Screen): void {
  const page = usePage()
  let hasReported = false
  let hasAsked = false

  function greetVisitor() {
    if (chat.id !== null || chat.messages.length || chat.view !== 'ready') reset()
    if (hasAsked || !readLaunchPrompt()) return
    hasAsked = true
    requireLogin()
  }

  async function takeLaunch(): Promise<boolean> {
    const launch = readLaunchPrompt()
    if (!launch || chat.isAnswering) return false
    forgetLaunchPrompt()
    if ('briefing' in launch) {
      show({ id: '', messages: [newMessage('assistant', launch.briefing, 'briefing')] })
      toStart()
    } else {
      if (chat.view !== 'ready') await begin('go on')
      void ask(launch.question)
    }
    return true
  }

  async function onShow() {
    if (!currentToken.value) return greetVisitor()
    hasAsked = false
    if (!hasReported) growthApi.reportAiAnalysisViewed().catch(() => {})
    hasReported = true
    if (chat.isAnswering || (await takeLaunch())) return
    if (isNewDay()) await begin('new day')
    else if (chat.view !== 'ready') await begin('go on')
  }

  page.onShow(onShow)
  watch(currentToken, (token, before) => {
    if (!token === !before) return
    chat.view = 'loading'
    if (page.visible.value) void onShow()
  })
  // What was handed over during an answer.
  watch(
    () => chat.isAnswering,
    (isAnswering) => isAnswering || !page.visible.value || void takeLaunch(),
  )
}
