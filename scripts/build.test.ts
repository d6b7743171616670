/*
 * Runs a real production build once, into a temporary folder, and then checks the files it left
 * there. The tests only read that folder, except the last one, which starts a second build that
 * has to fail. The folder is removed at the end.
 */
import { execFileSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { fillOperatorFields } from '../src/account/agreementFields.ts'

/** What `npm run build` makes for a service that has its own host. */
const folder = mkdtempSync(join(tmpdir(), 'torvane-build-'))
const SETTINGS = {
  API_BASE_URL: 'https://api.example.com/',
  BG_MARKET_WS_URL: 'wss://market.example.com:8443/live',
  TORVANE_SUPPORT_EMAIL: 'help@example.com',
  // Of the machine that builds the app. The app knows no such setting.
  TORVANE_DEPLOY_TOKEN: 'of-the-build-machine',
}

/**
 * A failed build throws here, and because its output is piped, the error's message holds what Vite
 * wrote. The settings come last, so that they win over the machine's own environment. The empty
 * TORVANE_FOR_DEVELOPERS keeps the agreement check on.
 */
const build = (settings: object) =>
  execFileSync('node_modules/.bin/vite', ['build', '--outDir', folder, '--logLevel', 'error'], {
    env: { ...process.env, NODE_ENV: 'production', TORVANE_FOR_DEVELOPERS: '', ...settings },
    stdio: 'pipe',
  })

beforeAll(() => void build({ ...SETTINGS, TORVANE_AGREEMENT_FIELDS: fillAgreement() }), 120_000)
afterAll(() => rmSync(folder, { recursive: true }))

/** A value for each part of the user agreement that only the operator knows. */
function fillAgreement(without = ''): string {
  const text = readFileSync('src/locale/texts/agreement.json', 'utf8')
  const fields = new Map<string, string>()
  for (const { text: agreement } of Object.values<{ text: string }>(JSON.parse(text))) {
    fillOperatorFields(agreement, (field) => {
      // The space stands for a field left blank: the plugin trims it to nothing and reports it.
      fields.set(field, field === without ? ' ' : 'x')
      // Only the names of the fields matter here. The filled text is thrown away.
      return ''
    })
  }
  return JSON.stringify(Object.fromEntries(fields))
}

const files = () => readdirSync(folder, { recursive: true, encoding: 'utf8' })
const read = (file: string) => readFileSync(join(folder, file), 'utf8')

test('the published scripts contain the settings of the app and no others', () => {
  const scripts = files().filter((file) => /\.(js|html)$/.test(file))
  // Looks for the values, since a published script can hold a value without the name of its
  // setting.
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
  // Keyed by the first word of each rule, so "object-src 'none'" is found under `object-src`.
  const rules = new Map(policy?.[1]!.split('; ').map((rule) => [rule.split(' ', 1)[0], rule]))
  // The policy applies only to what comes after it.
  const scripts = [...page.matchAll(/<script>([^]*?)<\/script>/g)].map((script) => {
    expect(script.index).toBeGreaterThan(policy!.index)
    return `'sha256-${createHash('sha256').update(script[1]!).digest('base64')}'`
  })
  // Compared as a whole, so an inline script without its hash fails, and so does a hash without
  // its script. The pattern above skips script tags with attributes, such as the JSON block of
  // first texts.
  expect(rules.get('script-src')).toBe(`script-src 'self' ${scripts.join(' ')}`)
  // Paths are dropped and ports kept: the market address loses `/live` but not `:8443`. The second
  // host is the API address with `http` changed to `ws`.
  expect(rules.get('connect-src')).toBe(
    "connect-src 'self' https://api.example.com wss://api.example.com wss://market.example.com:8443 data: blob:",
  )
  // The policy has no 'unsafe-inline' for scripts, so the browser would refuse these.
  expect(page).not.toMatch(/javascript:| on\w+=/)
})

test('a build for users has no pages for developers', () => {
  expect(files().filter((file) => /(Ui|Shell|Charts)Page/.test(file))).toEqual([])
})

test('the licences of all that the app contains come with it', () => {
  const { dependencies } = JSON.parse(readFileSync('package.json', 'utf8'))
  const notices = read('licenses.txt')
  // Vue is made of several packages.
  const isNamed = (name: string) => [`## ${name} `, `## @${name}/`].some((head) => notices.includes(head))
  expect(Object.keys(dependencies).filter((name) => !isNamed(name))).toEqual([])
})

test('nobody is asked to agree to a text with blanks', () => {
  const fields = fillAgreement('company name')
  expect(() => build({ ...SETTINGS, TORVANE_AGREEMENT_FIELDS: fields })).toThrow(/lacks:\s+"company name"\n/)
}, 60_000)
