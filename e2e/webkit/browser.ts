// Safari's engine with a window of its own, driven over the W3C WebDriver protocol.
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { expect } from '@playwright/test'

/** Its input ends with this process, however that ends, and then so does all that it has started. */
const START = `
  Xvfb -displayfd 1 -nolisten tcp | {
    read display
    echo $((4700 + display))
    DISPLAY=:$display exec WebKitWebDriver --port=$((4700 + display)) >&2
  } &
  read end
  kill 0`

/** The protocol's own name for a reference to an element. */
const ELEMENT = 'element-6066-11e4-a52e-4f735466cecf'

/** Longer than a hasty finger takes between two presses, which the page takes for one. */
const UNHURRIED_MS = 350

/** What has this name, once it lies still: a sheet may be sliding in with it. */
async function findByName(name: string, pauseMs: number): Promise<Element> {
  const named = Array.from(document.querySelectorAll('a, button, input, textarea, [role]')).find(
    (it) => (it.getAttribute('aria-label') ?? it.textContent?.trim()) === name,
  )
  if (!named) throw new Error(`Nothing is called "${name}"`)
  for (let before = ''; ; ) {
    const { x, y } = named.getBoundingClientRect()
    if (before === `${x} ${y}`) return named
    before = `${x} ${y}`
    await new Promise((resolve) => setTimeout(resolve, pauseMs))
  }
}

export type WebKit = Awaited<ReturnType<typeof startWebKit>>

export async function startWebKit() {
  const shell = spawn('sh', ['-c', START], {
    detached: true,
    env: { ...process.env, TZ: 'Asia/Tehran', DBUS_SESSION_BUS_ADDRESS: 'disabled:' },
    stdio: ['pipe', 'pipe', 'ignore'],
  })
  const [port] = await once(shell.stdout, 'data')

  async function ask(path: string, body?: object) {
    const answer = await fetch(`http://127.0.0.1:${Number(port)}${path}`, {
      method: body ? 'POST' : 'GET',
      body: JSON.stringify(body),
    })
    const { value } = await answer.json()
    if (!answer.ok) throw new Error(`${value.error}: ${value.message}`)
    return value
  }
  await expect(() => ask('/status')).toPass({ timeout: 15_000 })
  const { sessionId } = await ask('/session', { capabilities: {} })
  const tell = (command: string, body: object) => ask(`/session/${sessionId}/${command}`, body)
  await tell('window/rect', { width: 390, height: 844 })

  /** Runs a function in the page, which is no touch. */
  const evaluate = <Given extends unknown[], Result>(
    run: (...given: Given) => Result,
    ...args: Given
  ): Promise<Awaited<Result>> =>
    tell('execute/sync', { script: `return (${run})(...arguments)`, args })

  const tellElement = async (element: Promise<unknown>, command: string, body = {}) =>
    tell(`element/${Object(await element)[ELEMENT]}/${command}`, body)

  return {
    evaluate,
    open: (url: string) => tell('url', { url }),
    tap: (name: string) =>
      expect(() => tellElement(evaluate(findByName, name, UNHURRIED_MS), 'click')).toPass({
        timeout: 15_000,
      }),
    /** Where the focus is. */
    type: (text: string) =>
      tellElement(
        evaluate(() => document.activeElement),
        'value',
        { text },
      ),
    end: () => shell.stdin.end(),
  }
}
