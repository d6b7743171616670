import { defineConfig } from '@playwright/test'
import journeys from '../playwright.config.ts'

/** The app as journeys see it, but one at a time, and often enough for a median. */
export default defineConfig({
  ...journeys,
  testDir: '.',
  testMatch: '*.bench.ts',
  outputDir: '../test-results/bench',
  fullyParallel: false,
  workers: 1,
  repeatEach: 5,
  use: { ...journeys.use, trace: 'off' },
})
