import { expect, test } from 'vitest'
import { createPart } from '#ui/screen/part.ts'
import { createBackground } from './background.ts'

/** A background whose idle moments, answers and chances come when the test says so. */
function background(...first: string[]) {
  const asked: string[] = []
  const waiting = { idle: [] as (() => void)[], chance: [] as (() => void)[] }
  let answer = (_isThere: boolean) => {}
  const partNamed = (name: string) =>
    createPart(() => {
      asked.push(name)
      return new Promise((resolve, reject) => {
        answer = (isThere) => (isThere ? resolve(name) : reject(new Error('Failed to fetch')))
      })
    })
  const parts = new Map(['chat', 'plan', 'clients'].map((name) => [name, partNamed(name)]))
  let names = first
  const lookAgain = createBackground({
    wanted: () => names.flatMap((name) => parts.get(name) ?? []),
    whenIdle: () => new Promise<void>((resolve) => waiting.idle.push(resolve)),
    nextChance: () => new Promise<void>((resolve) => waiting.chance.push(resolve)),
  })
  const settled = () => new Promise((resolve) => setImmediate(resolve))
  lookAgain()
  return {
    asked,
    want(...now: string[]) {
      names = now
      lookAgain()
    },
    comes(what: keyof typeof waiting) {
      for (const goOn of waiting[what].splice(0)) goOn()
      return settled()
    },
    answer(isThere: boolean) {
      answer(isThere)
      return settled()
    },
  }
}

test('one part at a time, each in an idle moment, and only while it is still wanted', async () => {
  const { asked, want, comes, answer } = background('chat', 'plan')
  expect(asked).toEqual([])
  await comes('idle')
  want('chat', 'plan')
  await comes('idle')
  await answer(true)
  expect(asked).toEqual(['chat'])

  want('clients')
  await comes('idle')
  await answer(true)
  await comes('idle')
  expect(asked).toEqual(['chat', 'clients'])

  want('chat', 'plan')
  await comes('idle')
  expect(asked).toEqual(['chat', 'clients', 'plan'])
})

test('what cannot be fetched holds up nothing, and is asked for again', async () => {
  const { asked, want, comes, answer } = background('chat', 'plan')
  for (const isThere of [false, true]) {
    await comes('idle')
    await answer(isThere)
  }
  want('chat', 'clients')
  await comes('idle')
  await answer(true)
  await comes('idle')
  expect(asked).toEqual(['chat', 'plan', 'clients'])

  await comes('chance')
  await comes('idle')
  expect(asked).toEqual(['chat', 'plan', 'clients', 'chat'])
})
