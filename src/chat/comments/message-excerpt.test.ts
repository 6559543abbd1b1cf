import { expect, it } from 'vitest'
import { messageExcerpt } from './message-excerpt.ts'

it.each([
  ['🙂'.repeat(60), '🙂'.repeat(60)],
  ['🙂'.repeat(61), `${'🙂'.repeat(60)}...`],
  ['', ''],
])('%s begins with %s', (text, excerpt) => {
  expect(messageExcerpt({ text })).toBe(excerpt)
})
