import { featureFlags, isAssistantShell, type ShellSwitches } from '../config/feature-flags.ts'
import { profile } from '../config/profile.ts'
import type { Persona } from '../persona/model.ts'
import { trimTrailingSlashes } from './back-stack.ts'

/** Addresses of earlier versions, which bookmarks and old messages still lead to. */
export const LEGACY_PATHS = [
  '/settings/security',
  '/settings/account/deletion',
  '/clinic',
  '/clinic/*',
  '/journey/growth',
  '/journey/growth/*',
  '/chat',
] as const

export function isAtOrUnder(path: string, base: string): boolean {
  return path === base || path.startsWith(`${base}/`)
}

/** Where a guardian finds what was once the growth page. */
export function guardianGrowthPath(on: ShellSwitches = featureFlags): string {
  if (isAssistantShell(on)) return '/today'
  return on.skills() ? '/journey?view=growth' : '/journey'
}

/** What an old address has become for this persona; null when it is none, or has no successor. */
export function legacyPathFor(path: string, persona: Persona): string | null {
  const old = trimTrailingSlashes(path)
  const byPersona = (practitioner: string, guardian: string | null) =>
    persona === 'practitioner' ? practitioner : guardian

  if (old === '/settings/security') return byPersona('/practitioner/settings', '/settings')
  if (old === '/settings/account/deletion') {
    return byPersona('/practitioner/settings/delete', '/settings/delete')
  }
  if (isAtOrUnder(old, '/clinic')) {
    return byPersona(profile.clinicSection ? '/practitioner/clinic' : '/practitioner', '/')
  }
  if (isAtOrUnder(old, '/journey/growth')) return byPersona('/practitioner', guardianGrowthPath())
  if (old === '/chat') return byPersona('/practitioner/chat', '/')
  if (isAtOrUnder(old, '/chat')) return byPersona('/practitioner/chat', null)
  return null
}
