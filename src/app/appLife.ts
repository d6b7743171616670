import { watch } from 'vue'
import { hideAbsentUser } from '@/account/absentUser'
import { followOtherWindows } from '@/account/otherWindows'
import { flushTrackEvents, startAnalytics, trackAppEvent } from '@/api/analytics'
import { currentToken, getToken } from '@/api/session'
import { withTexts } from '@/locale'
import { foreground } from '@/platform/foreground'
import { getShell } from '@/platform/shell'
import { hasMissedDeeds } from '@/strategy/own/missedDeeds'

/** Records the app's launch, and each time it comes to the front or goes to the background. */
export function followAppLife(): void {
  startAnalytics()
  followOtherWindows()
  hideAbsentUser()
  watch(currentToken, askAboutMissedDeeds, { immediate: true })
  trackAppEvent('app_launch')
  // Signed-in users go straight on. For others, the phone closes the splash screen by itself.
  if (getToken()) getShell()?.closeSplashScreen?.()
  if (foreground.value) trackAppEvent('app_show')

  // This comes after the pages have recorded that they are hidden, so that the last batch includes that.
  watch(foreground, noteChange, { flush: 'post' })
}

function noteChange(inFront: boolean): void {
  trackAppEvent(inFront ? 'app_show' : 'app_hide')
  if (!inFront) void flushTrackEvents()
}

/** Few users have any, so their code isn't part of the first script. Without a network, they wait for the next start. */
async function askAboutMissedDeeds(token: string): Promise<void> {
  if (!token || !hasMissedDeeds()) return
  const code = await withTexts(() => import('./askAboutMissedDeeds')).catch(() => null)
  await code?.askAboutMissedDeeds()
}
