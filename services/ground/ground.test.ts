import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { versionOf } from './data.ts'
import { isKnownButNotServed } from './not-served.ts'
import { route } from './router.ts'

it.each([
  ['plan/seed/plans.ts', true],
  ['plan/seed/pictures/cover.jpg', true],
  ['plan/service.ts', false],
])('a change of %s begins kept data anew: %s', (name, anew) => {
  const folder = mkdtempSync(join(tmpdir(), 'quorel-seeds-'))
  onTestFinished(() => rmSync(folder, { recursive: true }))
  const file = join(folder, name)
  mkdirSync(dirname(file), { recursive: true })
  writeFileSync(file, 'one')
  const before = versionOf('', folder)
  writeFileSync(file, 'another')
  expect(versionOf('', folder) !== before).toBe(anew)
})

it('excuses a missing route only where its service says it is unfinished', () => {
  const clinic = { base: '/clinic', routes: [route('GET', '/v1/plans', {}, () => [])] }
  const unfinished = { ...clinic, unfinished: ['/v1/orders'] }
  expect(isKnownButNotServed('/clinic/v1/orders/1', [clinic])).toBe(false)
  expect(isKnownButNotServed('/clinic/v1/orders/1', [unfinished])).toBe(true)
  expect(isKnownButNotServed('/clinic/v1/plnas', [unfinished])).toBe(false)
})
