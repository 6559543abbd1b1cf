// Takes the picture at the top of the README from the running client, in the test build:
// `npm run build:test && npx node scripts/make-picture.ts`
import { fileURLToPath } from 'node:url'
import { chromium, type Page } from '@playwright/test'
import { signedIn } from '../e2e/shared/fixtures.ts'
import { createLab } from '../services/lab.ts'
import { serveLab } from '../services/server.ts'
import { findChromium } from './browsers.mjs'

const MARYAM = '+989121110001'
const ELHAM = '+989121110006'
const PHONE = { width: 390, height: 844 }
const DESK = { width: 1280, height: 800 }

interface Shot {
  phone: string
  size: { width: number; height: number }
  path: string
  persona?: 'family' | 'practitioner'
  language?: string
  /** What is pressed before the picture is taken, in this order. */
  press?: string[]
}

const SHOTS: readonly Shot[] = [
  { phone: MARYAM, size: DESK, path: '/', press: ['همراهان نیکا'] },
  { phone: MARYAM, size: PHONE, path: '/journey', press: ['مسیر رشد'] },
  { phone: ELHAM, size: PHONE, path: '/practitioner', persona: 'practitioner', language: 'en' },
]

const lab = createLab({ client: 'dist' })
const { pagePort, close } = await serveLab(lab)
const origin = `http://127.0.0.1:${pagePort}`
const browser = await chromium.launch({ executablePath: findChromium() })

const STILL_COMING = '.z-splash, .qu-skeleton, .animate-spin, [aria-busy=true]'

/** Waits until, for two seconds, no part of the page has stood for something that is still to come. */
async function settle(page: Page): Promise<void> {
  for (let calm = 0; calm < 10; ) {
    await page.waitForTimeout(200)
    calm = (await page.locator(STILL_COMING).count()) > 0 ? 0 : calm + 1
  }
}

async function take({ phone, size, path, persona, language = 'fa', press = [] }: Shot) {
  const context = await browser.newContext({
    viewport: size,
    deviceScaleFactor: 2,
    hasTouch: size === PHONE,
    locale: 'fa-IR',
    timezoneId: 'Asia/Tehran',
    serviceWorkers: 'block',
    reducedMotion: 'reduce',
  })
  // The offers to install and to notify belong to a first visit, not into a picture.
  await context.addInitScript(
    `localStorage.setItem('quorel_lang', '${language}'); delete Navigator.prototype.serviceWorker`,
  )
  const page = await context.newPage()
  await signedIn(page, lab, phone, persona, origin)
  await page.goto(`${origin}${path}`)
  await settle(page)
  for (const name of press) {
    await page.getByText(name).first().click()
    await settle(page)
  }
  const picture = await page.screenshot()
  await context.close()
  return `data:image/png;base64,${picture.toString('base64')}`
}

const [desk, path, practice] = await Promise.all(SHOTS.map(take))
const page = await browser.newPage({ viewport: { width: 1760, height: 900 } })
await page.setContent(`
  <style>
    body { margin: 0; position: relative; background: #f3ece1 }
    img { position: absolute; box-shadow: 0 24px 60px #3b2f2033 }
    .desk { width: 1060px; left: 350px; top: 70px; border-radius: 14px }
    .phone { width: 300px; top: 200px; border: 6px solid #fff; border-radius: 30px }
  </style>
  <img class="desk" src="${desk}">
  <img class="phone" style="left: 60px" src="${practice}">
  <img class="phone" style="right: 60px" src="${path}">`)
await page.screenshot({ path: fileURLToPath(new URL('../README.png', import.meta.url)) })
await browser.close()
await close()
lab.close()
