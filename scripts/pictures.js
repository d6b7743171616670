// npm run pictures [name …]: draws the manual's pictures from the running app; with `ch05`, only those of that
// chapter.
import { spawnSync } from 'node:child_process'
import { buildApp, installPackages } from './setup.js'

installPackages()
await buildApp()

const wanted = process.argv.slice(2)
const args = ['test', '-c', 'scripts/pictures/playwright.config.ts']
if (wanted.length) args.push('--grep', wanted.join('|'))
// They always show the same moment, which hardly passes, so that a picture changes only with its screen.
const clock = { JOURNEYS_AT: '2026-12-12T10:12:00+08:00', JOURNEYS_PACE: '0.002' }
const { status } = spawnSync('node_modules/.bin/playwright', args, {
  stdio: 'inherit',
  env: { ...process.env, ...clock },
})
process.exitCode = status ?? 1
