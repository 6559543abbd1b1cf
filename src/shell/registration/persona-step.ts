import { isLicenseProfession, isValidLicenseNumber } from '#account/licence/licence.ts'
import { type Specialty, specialtyToSend } from '#account/licence/specialties.ts'
import { apcForPersona, PERSONAS, type Persona } from '#core/persona/model.ts'
import { allowedPersonaCodes } from '#core/session/account-type.ts'
import type { JoinRequest } from './join.ts'

export interface Practice {
  profession: Specialty | null
  /** The profession in the person's own words, where none of ours fits. */
  ownWords: string
  licenseNumber: string
}

/** What the history entry of the persona screen says. */
export interface PersonaState {
  /** A further persona for a signed-in account. */
  add?: Persona
  stage?: 'practice' | 'child'
  /** Chosen on the step before, where the account exists already. */
  birthDate?: string
  fromSetup?: boolean
}

export function readPersonaState(state: unknown): PersonaState {
  const { add, stage, birthDate, fromSetup } = (state ?? {}) as Record<string, unknown>
  return {
    add: PERSONAS.find((persona) => persona === add),
    stage: stage === 'practice' || stage === 'child' ? stage : undefined,
    birthDate: typeof birthDate === 'string' && birthDate ? birthDate : undefined,
    fromSetup: fromSetup === true,
  }
}

export type PersonaStep = 'choose' | 'practice' | 'child'

export function personaStep({ add, stage }: PersonaState, isRegistration: boolean): PersonaStep {
  if (add === 'practitioner' || stage === 'practice') return 'practice'
  return isRegistration && stage === 'child' ? 'child' : 'choose'
}

export function offeredPersonas(add: Persona | undefined): readonly Persona[] {
  if (add) return [add]
  const allowed = allowedPersonaCodes()
  return PERSONAS.filter((persona) => allowed.includes(apcForPersona(persona)))
}

/** A profession without a register has no licence number, and does not count while one is required. */
export function effectiveProfession(
  { profession }: Practice,
  isLicenseRequired: boolean,
): Specialty | null {
  return isLicenseRequired && !isLicenseProfession(profession) ? null : profession
}

export function isPracticeComplete(practice: Practice, isLicenseRequired: boolean): boolean {
  return (
    effectiveProfession(practice, isLicenseRequired) !== null &&
    (!isLicenseRequired || isValidLicenseNumber(practice.licenseNumber))
  )
}

export function joinRequest(
  persona: Persona,
  practice: Practice,
  isLicenseRequired: boolean,
): JoinRequest {
  const profession = effectiveProfession(practice, isLicenseRequired)
  if (persona === 'guardian' || !profession) return { persona }
  return {
    persona,
    profession: specialtyToSend(profession, practice.ownWords),
    licenseNumber: isLicenseRequired ? practice.licenseNumber : undefined,
  }
}
