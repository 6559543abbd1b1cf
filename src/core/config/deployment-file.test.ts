import { expect, test, vi } from 'vitest'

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
