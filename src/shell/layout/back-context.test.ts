import { expect, test, vi } from 'vitest'
import type { Persona } from '#core/persona/model.ts'
import { createBackContext } from './back-context.ts'

const OWN = 'the way of the screen'

test.each<[Persona, string, string, hasOwn: boolean, expected: unknown]>([
  ['guardian', '/today', '', true, '/'],
  ['guardian', '/today', '?day=2', false, '/today'],
  ['guardian', '/settings/connections', '', false, '/more'],
  ['guardian', '/settings/connections', '', true, OWN],
  ['practitioner', '/practitioner/clients/7', '', true, OWN],
  ['practitioner', '/practitioner/clients/7', '', false, 'the history'],
])('back for a %s on %s%s (screen decides: %s)', (persona, pathname, search, hasOwn, expected) => {
  const onBack = vi.fn()
  const navigate = vi.fn()
  const headers = { current: () => ({ title: '', onBack: hasOwn ? onBack : undefined }) }
  const context = createBackContext(persona, headers, () => ({ pathname, search }), navigate)
  const goBack = context.screenBack()
  goBack?.()

  const [target, options] = navigate.mock.calls[0] ?? []
  const outcome = onBack.mock.calls.length > 0 ? OWN : (target ?? 'the history')
  expect(outcome).toBe(expected)
  if (target) expect(options).toEqual({ replace: true })
})
