import { expect, test } from 'vitest'
import { signOutRegistry } from '../session/on-sign-out.ts'
import { isPageHeld } from './hold-page.ts'
import { keepForms } from './kept-forms.ts'

test('words hold the page until each form is rid of its own, or the person signs out', () => {
  const forms = keepForms({ text: '' }, ({ text }) => text)
  forms.change('one', { text: '  ' })
  expect(isPageHeld()).toBe(false)
  forms.change('one', { text: 'خوب بود' })
  forms.change('other', { text: 'هر روز' })
  forms.discard('other')
  expect(isPageHeld()).toBe(true)
  forms.discard('one')
  expect(isPageHeld()).toBe(false)

  forms.change('other', { text: 'هر روز' })
  signOutRegistry.runNow('stores')
  expect(isPageHeld()).toBe(false)
})
