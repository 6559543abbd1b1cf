import { afterEach, expect, test, vi } from 'vitest'
import { shareOrCopy } from './share.ts'

const link = { title: 'Invitation', text: 'Open this:', url: 'https://app.test/care-invite#AB' }

const shares = async () => {}
const fails = (failure: unknown) => () => Promise.reject(failure)

afterEach(() => vi.unstubAllGlobals())

test.each([
  ['the shell shares', { shell: shares, browser: fails(new Error('not this one')) }, 'shared'],
  ['the shell is dismissed', { shell: fails(new Error('Share Canceled')) }, 'dismissed'],
  ['the shell fails', { shell: fails(new Error('no app')), browser: shares }, 'copied'],
  ['the browser shares', { browser: shares }, 'shared'],
  ['the browser is dismissed', { browser: fails({ name: 'AbortError' }) }, 'dismissed'],
  ['the browser refuses', { browser: fails({ name: 'NotAllowedError' }) }, 'copied'],
  ['nothing can share', {}, 'copied'],
  ['nothing can share or copy', { copy: fails(new Error('denied')) }, 'failed'],
])('%s', async (_, device: Partial<Record<string, () => Promise<void>>>, outcome) => {
  const writeText = vi.fn(device.copy ?? shares)
  const quorelShell = device.shell && { platform: () => 'android', share: device.shell }
  vi.stubGlobal('window', { quorelShell })
  vi.stubGlobal('navigator', { share: device.browser, clipboard: { writeText } })

  expect(await shareOrCopy(link)).toBe(outcome)
  const wasCopied = outcome === 'copied' || outcome === 'failed'
  expect(writeText.mock.calls).toEqual(wasCopied ? [[`Open this:\n${link.url}`]] : [])
})
