/*
 * Starts the app: the first texts and the pages are made ready side by side, then the app is
 * mounted and the start screen ends.
 */
import './app/tokens.css'
import './app/base.css'
import './platform/theme'
import { createApp } from 'vue'
import { vTrack } from './api/analytics'
import App from './app/App.vue'
import { followAppLife } from './app/appLife'
import { loadPage, PAGE_PATHS } from './app/routes'
import { $tr, allTexts, startLocale } from './locale'
import { keepAboveKeyboard } from './platform/keyboard'
import { startPages } from './platform/pages'
import { followTouches } from './platform/rest'
import { fetchAhead, nextTask } from './platform/system'
import { endStartScreen, renewStartPage, showStartFailure } from './platform/startScreen'

async function start() {
  await Promise.all([startLocale(), startPages(PAGE_PATHS, loadPage)])
  await nextTask()
  const app = createApp(App).directive('track', vTrack)
  app.config.globalProperties.$tr = $tr
  followAppLife()
  keepAboveKeyboard()
  followTouches()
  app.mount('#app')
  endStartScreen()
  // If the page brought no texts, `startLocale` has already awaited `allTexts`, and this gets the
  // same promise.
  fetchAhead(allTexts)
  renewStartPage()
}

// Also reached when the first texts can't be fetched.
start().catch((error: unknown) => {
  console.error('[start]', error)
  showStartFailure()
})
