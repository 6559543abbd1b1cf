import type { LegalCurrent } from '#core/legal/legal-versions.ts'
import type { LegalRead } from '#core/legal/use-legal-current.ts'
import { legacyPathFor } from '#core/navigation/legacy-paths.ts'
import { apcForPersona, PERSONA_HOMES, type Persona } from '#core/persona/model.ts'
import { needsAccountSetup } from '#core/persona/proper-name.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { openingAs, personaFromQuery } from '#lib/app-path.ts'

const ACCOUNT_SETUP_PATH = '/account-setup'

/** Where a signed-in person has to go before anything else; null when any page may show. */
export function decideAccountSetup(path: string, me: IdentityMe | undefined): string | null {
  return path !== ACCOUNT_SETUP_PATH && needsAccountSetup(me) ? ACCOUNT_SETUP_PATH : null
}

/** The legal pages of both homes: whoever has to accept new terms can read them there. */
export function isLegalPage(path: string): boolean {
  return /^(\/practitioner|\/login)?\/legal\//.test(path)
}

/** A registration goes on for a verified phone number whose owner has accepted the terms. */
export function decideRegistration(
  isPending: boolean,
  termsAccepted: boolean,
  legal: LegalRead,
  hasDeviceConsent: (current: LegalCurrent | null) => boolean,
): 'show' | 'wait' | 'leave' {
  if (!isPending) return 'leave'
  if (termsAccepted) return 'show'
  if (legal.status === 'loading') return 'wait'
  if (legal.status === 'failed') return 'leave'
  return hasDeviceConsent(legal.status === 'on' ? legal.current : null) ? 'show' : 'leave'
}

type PersonaGateDecision =
  { kind: 'show' } | { kind: 'switch'; persona: Persona } | { kind: 'redirect'; to: string }

/** The persona that a link names, unless it is in force already. */
export function personaToSwitchTo(search: string, active: Persona): Persona | null {
  const named = personaFromQuery(search)
  return named === active ? null : named
}

/** Each persona sees its own home only. */
export function decidePersonaGate(
  home: Persona,
  active: Persona,
  wanted: Persona | null,
  path: string,
  skills: boolean,
): PersonaGateDecision {
  if (!skills) return { kind: 'show' }
  if (wanted) return { kind: 'switch', persona: wanted }
  if (active === home) return { kind: 'show' }
  return { kind: 'redirect', to: legacyPathFor(path, active) ?? PERSONA_HOMES[active] }
}

/** Where an old address leads. The persona that a link wants is kept, for the gate there. */
export function legacyRedirectTarget(
  path: string,
  active: Persona,
  wanted: Persona | null,
  skills: boolean,
): string {
  const persona = skills ? (wanted ?? active) : 'guardian'
  const target = legacyPathFor(path, persona) ?? PERSONA_HOMES[persona]
  return wanted ? openingAs(apcForPersona(wanted), target) : target
}
