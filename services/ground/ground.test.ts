/*
 * Writes one file into a fresh temporary folder and compares `versionOf` before and after its text
 * changes. Files under plan/seed must give a different version, pictures included, and
 * plan/service.ts the same one.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { expect, it, onTestFinished } from 'vitest'
import { versionOf } from './data.ts'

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
