/*
 * Checks the rules for licence numbers, the reading of an account's verification, and the wording
 * of professions. The helpers are called directly with small made-up accounts, without drawing
 * anything. The page texts are imported for their effect alone, and the last test reads the
 * Persian ones.
 */
import '#core/language/page-texts.ts'
import { expect, test } from 'vitest'
import { textsIn } from '#core/language/language.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import {
  isLicenseRequired,
  isLicenseVerified,
  isValidLicenseNumber,
  normaliseLicenseNumber,
  pendingVerificationStatus,
  readPractitionerVerification,
} from './licence.ts'
import { professionLabel, specialtyToSend } from './specialties.ts'

// Being kept and being valid are separate: nine digits survive whole but are over the limit of
// eight, and twenty are cut to sixteen and still refused.
test.each([
  ['ک-د-۲۰۴۱۷', '20417', true],
  [' 12 ', '12', true],
  ['1', '1', false],
  ['123456789', '123456789', false],
  ['٤'.repeat(20), '4'.repeat(16), false],
])('the number "%s" is kept as %s; valid: %s', (typed, kept, valid) => {
  expect([normaliseLicenseNumber(typed), isValidLicenseNumber(kept)]).toEqual([kept, valid])
})

// The unknown status `lost` makes the whole entry count as unread, so even its `required: true` is
// ignored.
test.each<[IdentityMe['practitionerVerification'], unknown[]]>([
  // what the account says → required, still outstanding, verified by licence
  [{ required: true, status: 'pending' }, [true, 'pending', false]],
  [{ required: true, status: 'verified', source: 'license' }, [true, null, true]],
  [{ required: true, status: 'verified', source: 'clinic' }, [true, null, false]],
  [{ required: false, status: 'rejected' }, [false, null, false]],
  [{ required: true, status: 'lost' as 'pending' }, [false, null, false]],
])('an account with %o', (practitionerVerification, [required, pending, verified]) => {
  const account = { practitionerVerification }
  expect(isLicenseRequired(account)).toBe(required)
  // The separate flag is enough by itself, also in the rows where the verification asks for
  // nothing.
  expect(isLicenseRequired({ ...account, practitionerLicenseRequired: true })).toBe(true)
  expect(pendingVerificationStatus(account)).toBe(pending)
  expect(isLicenseVerified(readPractitionerVerification(account))).toBe(verified)
})

test('a profession in own words is sent as far as it fits', () => {
  const sent = [specialtyToSend('psychologist', 'x'), specialtyToSend('other', '  ')]
  expect(sent).toEqual(['psychologist', 'other'])
  // The leading space is trimmed before the cut, so all 80 places go to letters.
  expect(specialtyToSend('other', ` ${'x'.repeat(100)}`)).toBe('x'.repeat(80))
})

// A known key gets its label despite the spaces, unknown words come back as they are, and blanks
// give null.
test.each([
  [' psychologist ', 'روان‌شناس'],
  ['موسیقی‌درمانگر', 'موسیقی‌درمانگر'],
  ['  ', null],
])('the profession "%s" reads %s', (profession, label) => {
  expect(professionLabel(textsIn('fa', 'auth'), profession)).toBe(label)
})
