import { expect, test } from 'vitest'
import { isPageHeld } from '#core/page/hold-page.ts'
import { signOutRegistry } from '#core/session/on-sign-out.ts'
import { changeUnsent, forgetSent, unsentIn } from './unsent-messages.ts'

const voice = { file: new File(['hello'], 'voice.webm'), durationMs: 1000 }

test('what is begun in any conversation holds the page, until it is sent or its writer signs out', () => {
  changeUnsent('one', { text: 'Half a thought' })
  changeUnsent('other', { text: 'Hello', voice })
  forgetSent('other')
  expect(unsentIn('other')).toMatchObject({ text: '', voice })
  changeUnsent('one', { text: ' ' })
  expect(isPageHeld()).toBe(true)

  signOutRegistry.runNow('stores')
  expect(unsentIn('other').voice).toBeNull()
  changeUnsent('other', { text: ' ' })
  expect(isPageHeld()).toBe(false)
})
