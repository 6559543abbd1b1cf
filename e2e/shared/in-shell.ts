import type { Page } from '@playwright/test'
import { createBridge, createPhone, type Phone } from '../../services/testing/fake-shell.ts'

export const APP = 'https://app.quorel.example'

/** The deployment's configuration. In the shell nobody answers under the page's own host name. */
async function configForShell(address: string): Promise<string> {
  const config = await (await fetch(`${address}/config.js`)).text()
  return config.replaceAll('127.0.0.1', 'localhost')
}

/** From its next load on, the page runs inside the Android app, whose files know no deployment. */
export async function inShell(page: Page, address: string): Promise<Phone> {
  const phone = createPhone()
  phone.files.set(`${APP}/config.js`, await configForShell(address))
  await page.route('/config.js', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: 'window.__QUOREL__ = {}' }),
  )
  await page.exposeFunction('askPhone', phone.ask)
  await page.addInitScript(
    `window.quorelShell = (${createBridge})((...question) => askPhone(...question))`,
  )
  return phone
}

/** The script with which the phone tells the page of an event. */
export const shellEvent = (event: string, detail?: object) =>
  `quorelShell.emit('${event}', ${JSON.stringify(detail)})`
