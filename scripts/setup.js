// What the commands need before they can work. This is plain Node, because it runs before anything is installed.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import { delimiter, join, resolve } from 'node:path'

export const ROOT = resolve(import.meta.dirname, '..')
/** The app for developers and tests. Only `npm run build` writes into dist/, which is for users. */
export const BUILD = {
  // Inside Vite's own folder, which `npm run dev` doesn't watch.
  outDir: '.cache/vite/app',
  // Open windows and running journeys may still load files of the previous build, so those stay for now.
  emptyOutDir: false,
}
process.chdir(ROOT)
process.env.VITE_CONFIG_NATIVE_IGNORE_WARNING = 'true'
// The app then has its pages for developers, and may leave blanks in the user agreement.
process.env.TORVANE_FOR_DEVELOPERS = 'true'

const readJson = (file) => JSON.parse(readFileSync(file, 'utf8'))

/**
 * Ends the command with one line that says what to do.
 * @returns {never}
 */
export function stop(message) {
  console.error(message)
  process.exit(1)
}

/** Installs the dependencies if one is missing or differs from the lock file. */
export function installPackages() {
  const [major, minor] = process.versions.node.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 19)) {
    stop(`Torvane needs Node 20.19 or newer; this is ${process.version}.`)
  }
  const note = 'node_modules/.package-lock.json'
  const installed = existsSync(note) ? readJson(note).packages : {}
  const complete = Object.entries(readJson('package-lock.json').packages).every(
    ([path, { version, optional, devOptional }]) =>
      !path || optional || devOptional || installed[path]?.version === version,
  )
  if (complete) return
  console.log('Installing the dependencies …')
  const { status } = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    stdio: 'inherit',
  })
  if (status !== 0) stop('The dependencies could not be installed; npm says why above.')
}

/** Builds the app, unless it is already there, built from the same files and settings. */
export async function buildApp() {
  const stamp = join(BUILD.outDir, '.built-from')
  const wanted = fingerprint()
  if (existsSync(stamp) && readFileSync(stamp, 'utf8') === wanted) return
  console.log('Building the app …')
  const { build } = await import('vite')
  await build({ logLevel: 'warn', build: BUILD })
  writeFileSync(stamp, wanted)
}

function fingerprint() {
  const inputs = readdirSync('.').filter((name) =>
    /^(src|public|scripts|index\.html|vite\.config|package|\.env)/.test(name),
  )
  const files = inputs.flatMap((name) =>
    statSync(name).isDirectory()
      ? readdirSync(name, { recursive: true }).map((file) => join(name, file))
      : [name],
  )
  const settings = Object.entries(process.env).filter(([name]) =>
    /^(API_BASE_URL|WS_BASE_URL|BG_MARKET_WS_URL|TORVANE_)/.test(name),
  )
  const hash = createHash('sha256').update(JSON.stringify(settings))
  for (const file of files.sort()) {
    const { mtimeMs, size } = statSync(file)
    hash.update(`${file} ${mtimeMs} ${size}\n`)
  }
  return hash.digest('hex')
}

/**
 * The browser for tests and measurements: from `CHROMIUM`, from the PATH, from Playwright, or else newly installed.
 */
export async function findChromium() {
  const { chromium } = await import('@playwright/test')
  // The first one has no window and no address bar, which would take most of the processor's time when a test starts.
  const names = [
    'chromium-headless-shell',
    'chromium',
    'chromium-browser',
    'google-chrome',
    'google-chrome-stable',
  ]
  const onPath = process.env.PATH.split(delimiter).flatMap((folder) =>
    names.map((name) => join(folder, name)),
  )
  const apps = ['Google Chrome', 'Chromium'].map((name) => `/Applications/${name}.app/Contents/MacOS/${name}`)
  const find = () =>
    [process.env.CHROMIUM, ...onPath, ...apps, chromium.executablePath()].find(
      (file) => file && existsSync(file),
    )
  if (!find() && existsSync('/etc/debian_version') && process.getuid() === 0) {
    console.log('Installing Chromium …')
    const install = 'apt-get update -qq && apt-get install -y -qq --no-install-recommends chromium'
    spawnSync('sh', ['-c', install], {
      stdio: 'inherit',
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    })
  }
  return (
    find() ??
    stop('No Chromium here: run `npx playwright install chromium`, or set CHROMIUM to the path of one.')
  )
}
