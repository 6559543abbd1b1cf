import { expect, test } from 'vitest'
import { normaliseCareCode } from '../code.ts'
import { codeInSentence } from './issued-code.ts'

test.each([
  ['2345ABCD', '\u200e2345-ABCD'],
  ['2ABCDEFG', '\u200e2ABC-DEFG'],
  ['A2345678', 'A234-5678'],
])('%s keeps its order after a Persian word, and can be pasted back', (code, written) => {
  expect(codeInSentence(code)).toBe(written)
  expect(normaliseCareCode(written)).toBe(code)
})
