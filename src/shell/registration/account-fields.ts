import type { PendingRegistration } from '#core/persona/pending-registration.ts'
import { nameIsUsername } from '#core/persona/proper-name.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { type BirthDate, isInFuture, NO_BIRTH_DATE } from '#ui/time/birth-date.ts'
import { countryForDialNumber, DEFAULT_COUNTRY, findCountry } from '../phone/countries.ts'

export interface AccountFields extends BirthDate {
  firstName: string
  lastName: string
  /** Where the person lives; null until that is known. */
  country: string | null
}

function countryOf(code: string | null | undefined, phone: string | undefined): string {
  return (findCountry(code) ?? countryForDialNumber(phone ?? '') ?? DEFAULT_COUNTRY).code
}

/** What is known of somebody who has no account yet. */
export function fieldsOfRegistration(pending: PendingRegistration | null): AccountFields {
  const { profile, countryHint, phone } = pending ?? {}
  return {
    firstName: profile?.firstName ?? '',
    lastName: profile?.lastName ?? '',
    country: countryOf(profile?.country || countryHint, phone),
    ...NO_BIRTH_DATE,
    dateOfBirth: profile?.dateOfBirth ?? '',
  }
}

/** What the account says; a new one is called by its username. */
export function fieldsOfAccount(me: IdentityMe | undefined, isUnreadable: boolean): AccountFields {
  const nameOf = (name: unknown) =>
    typeof name === 'string' && !nameIsUsername(name, me?.username) ? name : ''
  return {
    firstName: nameOf(me?.firstName),
    lastName: nameOf(me?.lastName),
    country: me || isUnreadable ? countryOf(me?.country, me?.phone) : null,
    ...NO_BIRTH_DATE,
  }
}

/** What is wrong with each field, by the name of its text under `auth:setup2`. */
export interface FieldFaults {
  firstName?: 'reqFirst'
  lastName?: 'reqLast'
  country?: 'reqCountry'
  dateOfBirth?: 'reqBirth' | 'birthFuture'
}

export function faultsOf(fields: AccountFields, asksBirthDate: boolean): FieldFaults {
  const faults: FieldFaults = {}
  if (!fields.firstName.trim()) faults.firstName = 'reqFirst'
  if (!fields.lastName.trim()) faults.lastName = 'reqLast'
  if (!fields.country) faults.country = 'reqCountry'
  if (asksBirthDate && !fields.dateOfBirth) faults.dateOfBirth = 'reqBirth'
  if (asksBirthDate && isInFuture(fields.dateOfBirth)) faults.dateOfBirth = 'birthFuture'
  return faults
}
