import { defineConfig } from '@playwright/test'
import journeys from '../../playwright.config.ts'

/** The pictures show one day of the sandbox's market, whenever they are drawn. */
const DAY = Date.parse('2026-12-12T10:12:00+08:00')
process.env.TIME_AHEAD ??= String(DAY - Date.now())

const clock = `import { shiftClock } from '${new URL('clock.js', import.meta.url).href}'; shiftClock(${process.env.TIME_AHEAD})`

/** Each picture is a journey to its screen. */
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
