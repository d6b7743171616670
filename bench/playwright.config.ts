import { defineConfig } from '@playwright/test'
import journeys from '../playwright.config.ts'

/** Runs the app as journeys do, but one at a time, and often enough for a median. */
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
