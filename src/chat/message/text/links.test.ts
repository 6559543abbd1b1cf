import { expect, it } from 'vitest'
import { workTime } from '../../../../services/testing/work-time.ts'
import { linkifyText } from './links.ts'

/** Links in brackets, so that a case fits on a line. */
const marked = (text: string) =>
  linkifyText(text)
    .map(({ type, value }) => (type === 'link' ? `[${value}]` : value))
    .join('')

it.each([
  ['See https://example.org/a.', 'See [https://example.org/a].'],
  ['\u200fhttps://example.org/a\u200e.\u200f', '\u200f[https://example.org/a]\u200e.\u200f'],
  ['https://evil.example/\u202egro.knab', '[https://evil.example/]\u202egro.knab'],
  ['https://\u2067evil.example', 'https://\u2067evil.example'],
  ['(HTTP://example.org/a_(b))', '([HTTP://example.org/a_(b)])'],
  ['«https://example.org»؟ بله', '«[https://example.org]»؟ بله'],
  ['https://example.org/?a=(1)!…),', '[https://example.org/?a=(1)]!…),'],
  [
    'xhttps://example.org and "https://example.org"',
    'xhttps://example.org and "https://example.org"',
  ],
  [
    'https:// javascript:alert(1) ftp://example.org',
    'https:// javascript:alert(1) ftp://example.org',
  ],
])('finds the links in %j', (text, expected) => {
  expect(marked(text)).toBe(expected)
})

it('gives an address alone as one piece, and never loses a character', () => {
  expect(linkifyText('https://example.org')).toEqual([
    { type: 'link', value: 'https://example.org' },
  ])
  expect(linkifyText('')).toEqual([{ type: 'text', value: '' }])
  const text = ' (https://a.example, «https://b.example/)») http://. https://c.example'
  const values = linkifyText(text).map(({ value }) => value)
  expect(values).toHaveLength(6)
  expect(values.join('')).toBe(text)
})

it('is not held up by thousands of brackets', () => {
  const text = `https://example.org/${')'.repeat(200_000)}`
  const before = workTime()
  expect(linkifyText(text)[0]?.value).toBe('https://example.org/')
  expect(workTime() - before).toBeLessThan(1000)
})
