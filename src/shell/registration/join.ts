import i18next from 'i18next'
import { NO_CHILD } from '#account/child/child-form.ts'
import type { NewPerson } from '#account/child/records.ts'
import { readPractitionerVerification } from '#account/licence/licence.ts'
import { invalidateIdentityMe } from '#core/cache/identity.ts'
import type { Persona } from '#core/persona/model.ts'
import { readPendingRegistration } from '#core/persona/pending-registration.ts'
import { getPersonaService } from '#core/persona/persona-service.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { SessionEndedError } from '#core/session/auth-errors.ts'
import { authApi, currentAccessToken } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { claimChild, forgetChild, keepChild } from './kept-child.ts'
import { clearDrafts } from './registration-draft.ts'
import { saveFirstChild } from './save-child.ts'

export interface JoinRequest {
  persona: Persona
  profession?: string
  licenseNumber?: string
}

/**
 * Opens the account of the pending registration. It signs in, and so takes its screen away: nothing
 * that follows may need that screen. The child is kept beforehand, for the answer may be lost.
 */
export async function openAccount(request: JoinRequest, child: NewPerson | null): Promise<void> {
  const pending = readPendingRegistration()
  if (child && pending) keepChild(pending.phone, { ...NO_CHILD, ...child })
  else if (!child) forgetChild()
  await getPersonaService().register({ ...request, language: i18next.language })
  if (child) {
    claimChild()
    saveFirstChild(child)
  }
  void invalidateIdentityMe()
}

/** Whether a therapist's account says what was entered here. */
export function hasPractice(account: IdentityMe, { profession, licenseNumber }: JoinRequest) {
  const held = readPractitionerVerification(account)?.licenseNumber
  return (
    (!profession || account.profession === profession) && (!licenseNumber || held === licenseNumber)
  )
}

/** For an account that has the persona by an earlier press: what was entered then may have been corrected since. */
async function correctPractice(request: JoinRequest): Promise<void> {
  const { profession, licenseNumber } = request
  const token = currentAccessToken() ?? ''
  if (!profession || hasPractice(await authApi.getMe(token), request)) return
  if (licenseNumber) await authApi.submitPractitionerLicense(token, { profession, licenseNumber })
  else await authApi.updateMe(token, { profession })
}

interface Membership {
  /** A further persona, for an account that is complete. */
  isFurther: boolean
  isHeld: boolean
  isActive: boolean
  birthDate?: string
  /** The account has the persona, whatever happens next. */
  onHeld: () => void
}

/** Makes a signed-in account one of this persona, and opens it as that. */
export async function joinAs(request: JoinRequest, membership: Membership): Promise<void> {
  const { isFurther, isHeld, isActive, birthDate } = membership
  const service = getPersonaService()
  const isSamePerson = samePersonCheck()
  if (!isFurther) await service.completeRegistration({ ...request, held: isHeld, birthDate })
  else if (!isHeld) await service.add(request)
  if (isHeld) await correctPractice(request)
  if (!isSamePerson()) throw new SessionEndedError('Whoever joined has signed out')
  membership.onHeld()
  if (!isActive) await service.switchTo(request.persona)
  clearDrafts()
}
