import { featureFlags } from '../config/feature-flags.ts'
import { WrongAccountTypeError } from './auth-errors.ts'
import type { AccessClaims } from './claims.ts'

export type PersonaCode = 'family' | 'practitioner'

/** The persona codes that this deployment admits; a session of any other is refused. */
export function allowedPersonaCodes(): PersonaCode[] {
  return featureFlags.skills() ? ['family', 'practitioner'] : ['family']
}

export function assertAllowedAccountType(claims: AccessClaims | null): void {
  const allowed: readonly string[] = allowedPersonaCodes()
  const apc = typeof claims?.apc === 'string' && claims.apc ? claims.apc : undefined
  if (!apc || !allowed.includes(apc)) throw new WrongAccountTypeError(apc)
}
