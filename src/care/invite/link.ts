import { PERSONA_HOMES, type Persona } from '#core/persona/model.ts'
import { assistantPageCards } from '#lib/messages/assistant-pages.ts'
import type { CareLinkTarget } from '../code.ts'

export const REDEEM_PATH = `${PERSONA_HOMES.practitioner}/redeem`

export const CARE_LINK_TARGETS: Record<CareLinkTarget, Persona> = {
  family: 'guardian',
  practitioner: 'practitioner',
}

/** Where this persona enters a code. */
export function careLinkDestination(persona: Persona, code: string | null): string {
  const page =
    persona === 'practitioner' ? REDEEM_PATH : assistantPageCards['connect-therapist'].target
  return code ? `${page}#${code}` : page
}
