// npm test: runs every check there is, starting from a fresh clone. The last line sums up the tests of both runners.
import { spawnSync } from 'node:child_process'
import { existsSync, mkdirSync, readFileSync, rmSync } from 'node:fs'
import { buildApp, findChromium, installPackages } from './setup.js'

const REPORTS = '.cache/reports'
const sum = { passed: 0, failed: 0 }

installPackages()
process.env.CHROMIUM = await findChromium()
rmSync(REPORTS, { recursive: true, force: true })
mkdirSync(REPORTS, { recursive: true })

check('types of the app', () => run('vue-tsc', '--noEmit'))
check('types of the tools', () => run('tsc', '--noEmit', '-p', 'tsconfig.node.json'))
check('lint', () => run('oxlint', '-c', 'oxlint.config.mjs', '--deny-warnings'))
check('format', () => run('prettier', '--check', '.'))

check('unit tests', () => {
  const ok = run(
    'vitest',
    'run',
    '--reporter=default',
    '--reporter=json',
    `--outputFile.json=${REPORTS}/unit.json`,
  )
  const report = readReport('unit')
  return count(ok, report?.numPassedTests, report?.numFailedTests)
})

title('build')
const built = await buildApp().then(
  () => true,
  (error) => console.error(error),
)
check('journeys', () => {
  if (!built) return false
  process.env.PLAYWRIGHT_JSON_OUTPUT_FILE = `${REPORTS}/journeys.json`
  // A shared machine may delay a touch. The report still names everything that needed a second try.
  const ok = run('playwright', 'test', '--retries=2', '--reporter=list,json')
  const stats = readReport('journeys')?.stats
  return count(ok, stats && stats.expected + stats.flaky, stats?.unexpected)
})

console.log(`\n${sum.passed} passed, ${sum.failed} failed`)
process.exitCode = sum.failed ? 1 : 0

/** A check that fails without a failed test counts as one, so that the sum never looks better than the run. */
function check(name, passes) {
  title(name)
  const failedBefore = sum.failed
  if (!passes() && sum.failed === failedBefore) sum.failed++
}

function title(name) {
  console.log(`\n── ${name}`)
}

function run(command, ...args) {
  return spawnSync(`node_modules/.bin/${command}`, args, { stdio: 'inherit' }).status === 0
}

function readReport(name) {
  const file = `${REPORTS}/${name}.json`
  return existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : undefined
}

function count(ok, passed = 0, failed = 0) {
  sum.passed += passed
  sum.failed += failed
  return ok
}
