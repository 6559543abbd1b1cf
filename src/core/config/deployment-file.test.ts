import { expect, test, vi } from 'vitest'
import { findDeploymentFile } from './deployment-file.ts'

const stored = new Map<string, string>()
vi.stubGlobal('localStorage', {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => stored.set(key, value),
})

const ADDRESSES = {
  apiBaseUrl: 'https://api.example',
  authBaseUrl: 'https://auth.example',
  uploaderBaseUrl: 'https://files.example',
}

/** Where the page finds its service, once this has come as `/config.js`. */
async function start(file?: object): Promise<string> {
  vi.resetModules()
  vi.stubGlobal('__QUOREL__', file)
  return (await import('./runtime-config.ts')).apiBaseUrl
}

test('a start that loses the configuration goes by the last one that had addresses', async () => {
  expect(await start({})).toBe('')
  expect(await start(ADDRESSES)).toBe(ADDRESSES.apiBaseUrl)
  expect(await start()).toBe(ADDRESSES.apiBaseUrl)
  expect(await start({ roomsEnabled: true })).toBe('')
  expect(await start()).toBe(ADDRESSES.apiBaseUrl)
})

test('one that comes too late for a start is kept for the next', async () => {
  await start(ADDRESSES)
  const script = { onload() {} }
  vi.stubGlobal('__QUOREL__', undefined)
  vi.stubGlobal('document', { createElement: () => script, head: { append() {} } })
  await findDeploymentFile()
  vi.stubGlobal('document', undefined)

  vi.stubGlobal('__QUOREL__', { ...ADDRESSES, apiBaseUrl: 'https://moved.example' })
  script.onload()
  await Promise.resolve()
  expect(await start()).toBe('https://moved.example')
})
