import { defineConfig } from '@playwright/test'
import { findChromium } from './scripts/setup.js'

export default defineConfig({
  testDir: 'e2e',
  outputDir: 'test-results',
  fullyParallel: true,
  forbidOnly: true,
  reporter: 'list',
  use: {
    // Known when the server below has started. By number: to look up the name takes some machines seconds.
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
