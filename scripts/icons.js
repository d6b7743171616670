// node scripts/icons.js: draws the home screen's icons from public/icon.svg.
import { readFileSync } from 'node:fs'
import { chromium } from '@playwright/test'
import { findChromium } from './setup.js'

const SURFACE = '#181a20'
const ICONS = [
  { name: 'icon-192', size: 192 },
  { name: 'icon-512', size: 512 },
  // Phones cut their own shape out of these, so the background fills the square and nothing is near its edge.
  { name: 'icon-maskable', size: 512, cut: true, scale: 0.85 },
  { name: 'icon-ios', size: 180, cut: true, scale: 1 },
]

const svg = readFileSync('public/icon.svg', 'utf8')
const browser = await chromium.launch({ executablePath: await findChromium() })
for (const { name, size, cut = false, scale = 1 } of ICONS) {
  const page = await browser.newPage({ viewport: { width: size, height: size } })
  await page.setContent(`
    <style>
      body { margin: 0; background: ${cut ? SURFACE : 'transparent'} }
      svg { display: block; width: ${size}px; scale: ${scale} }
    </style>
    ${svg}`)
  await page.screenshot({ path: `public/${name}.png`, omitBackground: !cut })
}
await browser.close()
