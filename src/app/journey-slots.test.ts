import { expect, test } from 'vitest'
import { pageCardFor } from '#lib/assistant-pages.ts'
import { journeySlots } from './journey-slots.ts'

test('connecting a therapist is offered just when the journey has the screen for it', () => {
  const card = pageCardFor('connect-therapist', { skills: () => true, assistantShell: () => true })
  expect(card !== null).toBe(journeySlots.TherapistsScreen !== undefined)
})
