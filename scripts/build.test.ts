import { execFileSync } from 'node:child_process'
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'

/** What `npm run build` makes for a service that has its own host. */
const folder = mkdtempSync(join(tmpdir(), 'torvane-build-'))
const SETTINGS = {
  API_BASE_URL: 'https://api.example.com/',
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
  expect(published.map(([name]) => name)).toEqual(['API_BASE_URL', 'TORVANE_SUPPORT_EMAIL'])
})
