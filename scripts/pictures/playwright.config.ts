import { defineConfig } from '@playwright/test'
import journeys from '../../playwright.config.ts'

/** The pictures show the sandbox's market at this moment, whenever they are drawn. */
export const MOMENT = Date.parse('2026-12-12T10:12:00+08:00')

const clock = `import { slowClock } from '${new URL('clock.js', import.meta.url).href}'; slowClock(${MOMENT})`

/** Each picture is drawn by a journey to its screen. */
export default defineConfig({
  ...journeys,
  testDir: '.',
  testMatch: 'draw.ts',
  outputDir: '../../test-results/pictures',
  workers: 2,
  timeout: 60_000,
  use: {
    ...journeys.use,
    viewport: { width: 375, height: 812 },
    deviceScaleFactor: 2,
    contextOptions: { reducedMotion: 'reduce' },
    actionTimeout: 10_000,
    trace: 'off',
    screenshot: 'only-on-failure',
  },
  webServer: {
    ...journeys.webServer,
    env: { NODE_OPTIONS: `--import=data:text/javascript,${encodeURIComponent(clock)}` },
  } as typeof journeys.webServer,
})
