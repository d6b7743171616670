import { defineConfig } from '@playwright/test'
import { startClock } from './e2e/clock.js'
import { findChromium } from './scripts/setup.js'

startClock()

export default defineConfig({
  testDir: 'e2e',
  outputDir: 'test-results',
  fullyParallel: true,
  forbidOnly: true,
  reporter: 'list',
  // Long enough for a busy machine: a journey that passes never waits for it.
  timeout: 60_000,
  expect: { timeout: 10_000 },
  use: {
    // Set once the server below has started. By number, because some machines need seconds to look up the name.
    baseURL: process.env.TORVANE_ADDRESS?.replace('localhost', '127.0.0.1'),
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    isMobile: true,
    locale: 'zh-CN',
    timezoneId: 'Asia/Shanghai',
    trace: 'retain-on-failure',
    launchOptions: { executablePath: await findChromium() },
  },
  webServer: {
    command: 'node scripts/start.js --port 0',
    cwd: import.meta.dirname,
    wait: { stdout: /Torvane +(?<torvane_address>http:\S+)/ },
    stderr: 'pipe',
  },
})
