import { afterEach, expect, test, vi } from 'vitest'
import { fetchLegalText } from './legal-text.ts'

afterEach(() => vi.unstubAllGlobals())

const paragraph = (text: string) => ({ kind: 'paragraph', text })

test.each([
  [200, 'One\r\n\r\ntwo\n words \n  \nthree', ['One', 'two words', 'three'].map(paragraph)],
  [200, ' \n\n ', 'LEGAL_TEXT_EMPTY'],
  [500, 'One', 'LEGAL_TEXT_500'],
])('an answer %i with %j', async (status, body, outcome) => {
  const asked = vi.fn(async () => new Response(body, { status }))
  vi.stubGlobal('fetch', asked)
  const read = await fetchLegalText('https://legal.example/terms').catch((error) => error.message)
  expect(read).toEqual(outcome)
  expect(asked).toHaveBeenCalledWith('https://legal.example/terms', {
    credentials: 'omit',
    signal: expect.any(AbortSignal),
  })
})
