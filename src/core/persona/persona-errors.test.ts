/*
 * Builds refusals from a status and a body, and checks which reader claims each: license first,
 * then persona, then age. `undefined` means that none did, `null` that it was about age but named
 * no usable minimum.
 */
import { expect, test } from 'vitest'
import { QuorelAuthError } from '../session/auth-errors.ts'
import {
  ageBelowMinimumOf,
  isPersonaNotAvailable,
  practitionerLicenseErrorOf,
} from './persona-errors.ts'

const INVALID = 'PRACTITIONER_LICENSE_INVALID'

/** What a screen would say about a refusal. */
const read = (error: QuorelAuthError) =>
  practitionerLicenseErrorOf(error)?.code ??
  (isPersonaNotAvailable(error) ? 'not available' : ageBelowMinimumOf(error)?.minAgeYears)

// The same license code counts with 422 or 409 but not with 400, and an opaque body says nothing
// whatever it holds. The prefix alone is not enough either: `PRACTITIONER_LICENSE_LOST` is not a
// listed code.
test.each<[number, object, boolean, unknown]>([
  [422, { code: INVALID }, false, INVALID],
  [409, { message: [`${INVALID}: two to eight digits`, 'and more'] }, false, INVALID],
  [400, { code: INVALID }, false, undefined],
  [422, { code: INVALID }, true, undefined],
  [422, { code: 'PRACTITIONER_LICENSE_LOST' }, false, undefined],
  [404, { message: 'No such persona' }, false, 'not available'],
  [409, { details: { code: 'PERSONA_NOT_AVAILABLE' } }, false, 'not available'],
  [404, { raw: '<h1>Not found</h1>' }, true, undefined],
  [400, { code: 'AGE_BELOW_MINIMUM', details: { minAgeYears: 16 } }, false, 16],
  [400, { code: 'AGE_BELOW_MINIMUM', minAgeYears: '16' }, false, null],
])('a refusal %i with %o (by a stranger: %s) reads as %s', (status, body, opaque, meaning) => {
  expect(read(new QuorelAuthError(status, body, opaque))).toBe(meaning)
})
