import i18next from 'i18next'
import { PersonExistsError } from '#account/child/errors.ts'
import { journeyApi } from '#account/child/journey-api.ts'
import type { NewPerson } from '#account/child/records.ts'
import { invalidateIdentityMe } from '#core/cache/identity.ts'
import { queryClient } from '#core/cache/query-client.ts'
import type { Persona } from '#core/persona/model.ts'
import { getPersonaService } from '#core/persona/persona-service.ts'
import { SessionEndedError } from '#core/session/auth-errors.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { setJourneyResume } from '#core/shell-state/journey-resume.ts'
import { toast } from '#ui/toast.ts'
import { clearDrafts } from './registration-draft.ts'

export interface JoinRequest {
  persona: Persona
  profession?: string
  licenseNumber?: string
}

/** The account stands by now, whatever becomes of the child. */
async function saveChild(child: NewPerson): Promise<void> {
  const isSamePerson = samePersonCheck()
  try {
    const { id } = await journeyApi.createPerson(child)
    if (!isSamePerson()) return
    setJourneyResume(id)
  } catch (error) {
    if (error instanceof PersonExistsError || !isSamePerson()) return
    // Asks for something to be done, and is said while the splash of the home may still cover it.
    toast.error(i18next.t('child.saveFailed', { ns: 'auth' }), { duration: 10_000 })
  }
  // The home that is open already may have asked for the children a moment too early.
  void queryClient.invalidateQueries()
}

/**
 * Opens the account of the pending registration. It signs in, and so takes its screen away: nothing
 * that follows may need that screen.
 */
export async function openAccount(
  request: JoinRequest,
  child: NewPerson | null,
  openHome: () => void,
): Promise<void> {
  await getPersonaService().register({ ...request, language: i18next.language })
  openHome()
  if (child) await saveChild(child)
  void invalidateIdentityMe()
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
  if (!isSamePerson()) throw new SessionEndedError('Whoever joined has signed out')
  membership.onHeld()
  if (!isActive) await service.switchTo(request.persona)
  clearDrafts()
}
