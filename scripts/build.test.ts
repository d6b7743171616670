import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'

/** What `npm run build` makes for a service that has its own host. */
const folder = mkdtempSync(join(tmpdir(), 'torvane-build-'))
const SETTINGS = {
  API_BASE_URL: 'https://api.example.com/',
  BG_MARKET_WS_URL: 'wss://market.example.com:8443/live',
  TORVANE_SUPPORT_EMAIL: 'help@example.com',
  // Of the machine that builds the app. The app knows no such setting.
  TORVANE_DEPLOY_TOKEN: 'of-the-build-machine',
}

beforeAll(() => {
  execFileSync('node_modules/.bin/vite', ['build', '--outDir', folder, '--logLevel', 'error'], {
    env: { ...process.env, NODE_ENV: 'production', ...SETTINGS },
  })
}, 120_000)
afterAll(() => rmSync(folder, { recursive: true }))

const files = () => readdirSync(folder, { recursive: true, encoding: 'utf8' })
const read = (file: string) => readFileSync(join(folder, file), 'utf8')

test('the published scripts contain the settings of the app and no others', () => {
  const scripts = files().filter((file) => /\.(js|html)$/.test(file))
  const published = Object.entries(SETTINGS).filter(([, value]) =>
    scripts.some((file) => read(file).includes(value)),
  )
  expect(published.map(([name]) => name)).toEqual([
    'API_BASE_URL',
    'BG_MARKET_WS_URL',
    'TORVANE_SUPPORT_EMAIL',
  ])
})

test('the page lets the browser run its own scripts only, and send data to the service only', () => {
  const page = read('index.html')
  const policy = /<meta http-equiv="Content-Security-Policy" content="([^"]+)">/.exec(page)
  const rules = new Map(policy?.[1]!.split('; ').map((rule) => [rule.split(' ', 1)[0], rule]))
  // The policy applies only to what comes after it.
  const scripts = [...page.matchAll(/<script>([^]*?)<\/script>/g)].map((script) => {
    expect(script.index).toBeGreaterThan(policy!.index)
    return `'sha256-${createHash('sha256').update(script[1]!).digest('base64')}'`
  })
  expect(rules.get('script-src')).toBe(`script-src 'self' ${scripts.join(' ')}`)
  expect(rules.get('connect-src')).toBe(
    "connect-src 'self' https://api.example.com wss://api.example.com wss://market.example.com:8443 data: blob:",
  )
  expect(page).not.toMatch(/javascript:| on\w+=/)
})
