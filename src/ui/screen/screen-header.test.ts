import { expect, test, vi } from 'vitest'
import { createScreenHeaderRegistry } from './screen-header.ts'

test('the app bar shows the screen that came last, and the one before once that has gone', () => {
  const registry = createScreenHeaderRegistry()
  const listener = vi.fn()
  registry.subscribe(listener)
  registry.set('list', { title: 'List' })
  registry.set('detail', { title: 'Detail' })
  registry.set('list', { title: 'New list' })
  expect(registry.current()).toEqual({ title: 'Detail' })

  registry.remove('detail')
  registry.remove('unknown')
  expect(registry.current()).toEqual({ title: 'New list' })
  expect(listener).toHaveBeenCalledTimes(4)

  registry.remove('list')
  expect(registry.current()).toBeNull()
})
