import { afterEach, expect, it, vi } from 'vitest'
import { newClientMessageId } from './client-message-id.ts'

afterEach(() => vi.unstubAllGlobals())

it.each([
  [globalThis.crypto, /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/],
  [{}, /^m-[0-9a-z]{8}-[0-9a-z]{1,6}$/],
  [undefined, /^m-[0-9a-z]{8}-[0-9a-z]{1,6}$/],
])('is new each time, whatever the platform offers (%#)', (crypto, form) => {
  vi.stubGlobal('crypto', crypto)
  const ids = [newClientMessageId(), newClientMessageId()]
  expect(new Set(ids).size).toBe(2)
  for (const id of ids) expect(id).toMatch(form)
})
