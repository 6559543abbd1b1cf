// Draws the PNG icons from public/quorel-icon.svg. Run it after the mark has changed:
// `npx node scripts/make-icons.ts`
import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { chromium } from '@playwright/test'
import { findChromium } from './browsers.mjs'

const publicFile = (name: string) => fileURLToPath(new URL(`../public/${name}`, import.meta.url))

const rounded = readFileSync(publicFile('quorel-icon.svg'), 'utf8')
// Where the system cuts the shape, the tile has to reach beyond every edge.
const square = rounded.replace(
  /<rect [^>]*rx="\d+"/,
  '<rect x="-500" y="-500" width="2000" height="2000"',
)
// Android may cut to the middle four fifths; a smaller mark keeps some air even there.
const maskable = square.replace('viewBox="0 0 1000 1000"', 'viewBox="-90 -90 1180 1180"')
// Of a badge, Android takes only the shape.
const mark = rounded
  .replace(/<rect [^>]*>/, '')
  .replace('viewBox="0 0 1000 1000"', 'viewBox="160 170 680 680"')

const icons: [file: string, size: number, drawing: string][] = [
  ['favicon-48.png', 48, rounded],
  ['apple-touch-icon.png', 180, square],
  ['icons/icon-192.png', 192, rounded],
  ['icons/icon-256.png', 256, rounded],
  ['icons/icon-384.png', 384, rounded],
  ['icons/icon-512.png', 512, rounded],
  ['icons/badge-96.png', 96, mark],
  ['icons/icon-maskable-192.png', 192, maskable],
  ['icons/icon-maskable-512.png', 512, maskable],
]

const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
for (const [file, size, drawing] of icons) {
  await page.setViewportSize({ width: size, height: size })
  await page.setContent(`<style>body{margin:0}svg{display:block}</style>${drawing}`)
  await page.screenshot({ path: publicFile(file), omitBackground: true })
}
await browser.close()
