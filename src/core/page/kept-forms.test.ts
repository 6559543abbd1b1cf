import { expect, test } from 'vitest'
import { signOutRegistry } from '../session/on-sign-out.ts'
import { isPageHeld } from './hold-page.ts'
import { keepForms } from './kept-forms.ts'

test('what is written holds the page until just that was sent, or its writer signs out', () => {
  const notes = keepForms({ text: '', isUrgent: false }, ({ text }) => text)
  notes.change('nika', { isUrgent: true })
  notes.change('arad', { text: ' ' })
  expect(isPageHeld(), 'by nothing that was written').toBe(false)
  notes.change('nika', { text: 'She laughed' })
  notes.discard('nika', { text: 'She', isUrgent: true })
  expect(isPageHeld()).toBe(true)
  notes.discard('nika', { text: 'She laughed', isUrgent: true })
  expect(isPageHeld()).toBe(false)

  notes.change('nika', { text: 'Again' })
  signOutRegistry.runNow('words')
  expect(isPageHeld()).toBe(false)
})
