import { expect, test } from 'vitest'
import { signOutRegistry } from '../session/on-sign-out.ts'
import { isPageHeld } from './hold-page.ts'
import { keepChanges } from './kept-changes.ts'

interface Medicine {
  name: string
  times: string[]
}

const RECORD: Medicine = { name: 'Iron', times: ['08:00'] }

test('keeps the touched fields alone, until they are saved, undone or nobody may read them', () => {
  const kept = keepChanges<Medicine>()
  const held = () => kept.changesOf('m')
  kept.change('m', RECORD, { name: 'Irn' })
  kept.change('m', { ...RECORD, name: 'Zinc' }, { name: 'Iron', times: ['09:00'] })
  expect(held()).toEqual({ name: 'Iron', times: ['09:00'] })
  expect(isPageHeld()).toBe(true)

  // "Iron" was typed anew after "Irn" was sent.
  kept.discard('m', { name: 'Irn', times: ['09:00'] })
  expect(held()).toEqual({ name: 'Iron' })
  kept.change('m', RECORD, { name: 'Iron' })
  expect([held(), isPageHeld()]).toEqual([undefined, false])

  kept.change('m', RECORD, { name: 'Zinc' })
  kept.discardSettled((subject) => subject !== 'm')
  expect(isPageHeld()).toBe(true)
  kept.discardSettled((subject) => subject === 'm')
  expect([held(), isPageHeld()]).toEqual([undefined, false])

  kept.change('m', RECORD, { name: 'Zinc' })
  signOutRegistry.runNow('words')
  expect([held(), isPageHeld()]).toEqual([undefined, false])
})

test('while other words may still arrive, neither they nor the record count as untouched', () => {
  const kept = keepChanges<Medicine>()
  for (const [name, sent] of [
    ['Zinc', 'Zinc'],
    ['Iron', 'Zinc'],
    // "Zinc" may land after it.
    ['Iron', 'Iron'],
  ] as const) {
    kept.change('m', RECORD, { name }, { name: sent })
    expect(kept.changesOf('m')).toEqual({ name })
  }
  kept.discard('m')
})
