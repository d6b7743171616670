import { defineConfig } from '@playwright/test'
import journeys from '../../playwright.config.ts'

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
})
