import { expect, test } from 'vitest'
import { isPageHeld } from '#core/page/hold-page.ts'
import { signOutRegistry } from '#core/session/on-sign-out.ts'
import { changeUnsent, NOTHING_UNSENT } from './unsent-messages.ts'

test('text in any conversation holds the page, until it is sent or its writer signs out', () => {
  changeUnsent('one', { text: 'Half a thought' })
  changeUnsent('other', { text: 'Hello' })
  changeUnsent('other', NOTHING_UNSENT)
  expect(isPageHeld()).toBe(true)

  signOutRegistry.runNow('stores')
  changeUnsent('other', { text: ' ' })
  expect(isPageHeld()).toBe(false)
})
