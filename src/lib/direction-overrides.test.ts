import { expect, test } from 'vitest'
import { withoutDirectionOverrides } from './direction-overrides.ts'

test.each([
  ['photo\u202egpj.exe', 'photogpj.exe'],
  ['\u202a\u202b\u202c\u202dSara\u2066\u2067\u2068\u2069', 'Sara'],
  ['علی\u200cرضا\u200f 👩\u200d👧', 'علی\u200cرضا\u200f 👩\u200d👧'],
])('name %# loses its overrides and nothing else', (name, expected) => {
  expect(withoutDirectionOverrides(name)).toBe(expected)
})
