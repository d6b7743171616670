// npm run bench [name …]: measures the built app. Every file of bench/ adds its figures to the table.
import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync, rmSync } from 'node:fs'
import { buildApp, findChromium, installPackages, stop } from './setup.js'

installPackages()
process.env.CHROMIUM = await findChromium()
await buildApp()

const file = '.cache/reports/bench.json'
// If this run breaks off, nobody should take the last one's figures for new ones.
rmSync(file, { force: true })
const args = ['test', '-c', 'bench/playwright.config.ts', '--reporter=dot,json', ...process.argv.slice(2)]
const { status } = spawnSync('node_modules/.bin/playwright', args, {
  stdio: 'inherit',
  env: { ...process.env, PLAYWRIGHT_JSON_OUTPUT_FILE: file },
})
const report = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {}

/** @type {Map<string, { unit: string, values: number[] }>} */
const figures = new Map()
for (const { type, description } of annotationsOf(report)) {
  if (type !== 'figure') continue
  const { name, value, unit } = JSON.parse(description)
  const figure = figures.get(name) ?? { unit, values: [] }
  figure.values.push(value)
  figures.set(name, figure)
}
if (!figures.size) stop('This run has brought no figures.')

const round = (value) => Math.round(value * 10) / 10
const rows = [...figures].map(([name, { unit, values }]) => {
  const sorted = values.sort((a, b) => a - b).map(round)
  return [name, { median: sorted[sorted.length >> 1], lowest: sorted[0], highest: sorted.at(-1), unit }]
})
console.table(Object.fromEntries(rows))
process.exitCode = status ?? 1

function annotationsOf({ suites = [], specs = [] }) {
  const own = specs.flatMap((spec) =>
    spec.tests.flatMap((test) => test.results.flatMap((result) => result.annotations)),
  )
  return [...own, ...suites.flatMap(annotationsOf)]
}
