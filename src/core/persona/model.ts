/*
 * Translates between the services' persona codes and the client's own two personas, and works out
 * which is active and which are held. A code it does not know becomes null and drops out.
 */
import type { PersonaCode } from '../session/account-type.ts'
import type { IdentityMe } from '../session/auth-client.ts'

/** Every list of personas follows this order. */
export const PERSONAS = ['guardian', 'practitioner'] as const
export type Persona = (typeof PERSONAS)[number]

export const PERSONA_HOMES: Readonly<Record<Persona, string>> = {
  guardian: '/',
  practitioner: '/practitioner',
}

/** What the services call a persona. */
export function apcForPersona(persona: Persona): PersonaCode {
  return persona === 'guardian' ? 'family' : 'practitioner'
}

export function personaFromApc(code: string | null | undefined): Persona | null {
  if (code === 'family' || code === 'guardian') return 'guardian'
  return code === 'practitioner' ? 'practitioner' : null
}

export interface PersonaState {
  active: Persona | null
  /** All that the account holds. */
  personas: Persona[]
}

export function personaStateOf(
  me: Pick<IdentityMe, 'apc' | 'personas'> | undefined,
  tokenApc: string | undefined,
): PersonaState {
  const active = personaFromApc(me?.apc) ?? personaFromApc(tokenApc)
  // The active persona counts as held even if the account does not list it. Filtering `PERSONAS`
  // sheds nulls and repeats: guardian, practitioner, guardian gives guardian, practitioner.
  const held = [active, ...(me?.personas ?? []).map(personaFromApc)]
  return { active, personas: PERSONAS.filter((persona) => held.includes(persona)) }
}
