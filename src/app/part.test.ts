import { expect, test } from 'vitest'
import { createPart, loadInBackground } from './part.ts'

test('what cannot be fetched holds up nothing, and is asked for again', async () => {
  const fetched: string[] = []
  let chances = 0
  const part = (name: string, failures: number) =>
    createPart(async () => {
      if (chances < failures) throw new Error('Failed to fetch')
      fetched.push(name)
      return name
    })
  const nextChance = async () => {
    chances++
  }
  await loadInBackground([part('connections', 2), part('chat', 0), part('menu', 1)], nextChance)
  expect(fetched).toEqual(['chat', 'menu', 'connections'])
})
