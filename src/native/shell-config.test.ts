import { readFileSync } from 'node:fs'
import { afterEach, expect, test, vi } from 'vitest'
import { runtimeConfig } from '#core/config/runtime-config.ts'
import { loadShellConfig } from './shell-config.ts'

const page = globalThis as { __QUOREL__?: Record<string, unknown> }

afterEach(() => {
  vi.unstubAllGlobals()
  delete page.__QUOREL__
})

test('the app reads the configuration that the README shows, with every setting in it', async () => {
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {} })
  const text = readFileSync(new URL('../../README.md', import.meta.url), 'utf8')
  await loadShellConfig('https://app.example.org/config.js', async () => ({ ok: true, text }))
  expect(Object.keys(page.__QUOREL__ ?? {}).sort()).toEqual(Object.keys(runtimeConfig).sort())
  expect(page.__QUOREL__).toMatchObject({
    apiBaseUrl: 'https://api.example.org',
    showDevOtp: false,
  })
})

test.each([
  ['a copy', '', ['https://api.example.org', 'https://api.example.org']],
  ["the build's own addresses", 'https://api.example.org', [undefined]],
])('a start that has %s waits for no very slow line', async (_, builtIn, known) => {
  vi.stubGlobal('__BUILD_SETTINGS__', { API_BASE_URL: builtIn })
  const kept = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
  })
  const answersAfterMs = 5000
  const timeouts: number[] = []
  const httpGet = async ({ connectTimeoutMs, readTimeoutMs }: Record<string, number>) => {
    timeouts.push(connectTimeoutMs ?? 0)
    if (Math.min(connectTimeoutMs ?? 0, readTimeoutMs ?? 0) < answersAfterMs)
      throw new Error('Late')
    return { status: 200, data: 'window.__QUOREL__ = { apiBaseUrl: "https://api.example.org" }' }
  }
  vi.stubGlobal('window', { quorelShell: { httpGet } })
  for (const address of known) {
    delete page.__QUOREL__
    await loadShellConfig('https://app.example.org/config.js')
    expect(page.__QUOREL__).toEqual(address && { apiBaseUrl: address })
  }
  expect(timeouts.at(-1)).toBeLessThan(answersAfterMs)
})
