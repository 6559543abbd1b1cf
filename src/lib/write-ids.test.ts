/*
 * Checks the shape and uniqueness of drawn ids, and when a repeat key becomes a header.
 */
import { expect, test } from 'vitest'
import { idempotencyHeader, newClientEventId } from './write-ids.ts'

test('every write gets a well-formed id of its own', () => {
  const ids = new Set(Array.from({ length: 200 }, newClientEventId))
  expect(ids.size).toBe(200)
  for (const id of ids) {
    expect(id).toMatch(/^app-[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/)
  }
})

test.each([
  ['k1', 'k1'],
  ['', null],
  [undefined, null],
])('the key %j is sent as %j', (key, sent) => {
  // Headers answers null for a name it lacks, so null here means that no header is sent.
  expect(new Headers(idempotencyHeader(key)?.headers).get('idempotency-key')).toBe(sent)
})
