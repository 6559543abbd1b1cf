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
