import { onTestFinished, vi } from 'vitest'
import { createBridge, createPhone } from '../../../services/testing/fake-shell.ts'

/** Puts the running test into the fake shell, on a fake clock. */
export function inShell() {
  const phone = createPhone()
  const quorelShell = createBridge(phone.ask)
  const page = Object.assign(new EventTarget(), { quorelShell })
  vi.useFakeTimers()
  vi.stubGlobal('window', page)
  vi.stubGlobal('addEventListener', page.addEventListener.bind(page))
  vi.stubGlobal('removeEventListener', page.removeEventListener.bind(page))
  vi.stubGlobal('location', { origin: 'https://localhost' })
  vi.stubGlobal('document', Object.assign(new EventTarget(), { visibilityState: 'visible' }))
  onTestFinished(() => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  })
  return { phone, emit: quorelShell.emit }
}

export const settled = () => vi.advanceTimersByTimeAsync(0)

export const after = (delayMs: number) => new Promise((resolve) => setTimeout(resolve, delayMs))
