import { expect, test } from 'vitest'
import { pathSegment } from './path-segment.ts'

test.each(['journey:p1', '../me', 'a?b#c', '..\\me', '%2e%2e', '...', '.\t.', 'سارا'])(
  '%j arrives whole, in its own place of the path',
  (id) => {
    const { pathname } = new URL(`https://api.example/persons/${pathSegment(id)}/photos`)
    expect(pathname.split('/').map(decodeURIComponent)).toEqual(['', 'persons', id, 'photos'])
  },
)

test.each(['', '.', '..'])('%j is refused', (id) => {
  expect(() => pathSegment(id)).toThrow(RangeError)
})
