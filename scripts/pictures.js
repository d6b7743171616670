// npm run pictures [name …]: draws the manual's pictures from the running app; with `ch05`, only those of that
// chapter.
import { spawnSync } from 'node:child_process'
import { buildApp, installPackages } from './setup.js'

installPackages()
await buildApp()

const wanted = process.argv.slice(2)
const args = ['test', '-c', 'scripts/pictures/playwright.config.ts']
if (wanted.length) args.push('--grep', wanted.join('|'))
process.exitCode = spawnSync('node_modules/.bin/playwright', args, { stdio: 'inherit' }).status ?? 1
