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

test('only a start that has no copy waits for a very slow line', async () => {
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
  for (const start of ['first', 'second']) {
    delete page.__QUOREL__
    await loadShellConfig('https://app.example.org/config.js')
    expect(page.__QUOREL__, start).toEqual({ apiBaseUrl: 'https://api.example.org' })
  }
  expect(timeouts[1]).toBeLessThan(answersAfterMs)
})
