import { Navigate, useLocation } from 'react-router'
import { featureFlags } from '#core/config/feature-flags.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import { personaFromQuery } from '#lib/app-path.ts'
import { legacyRedirectTarget } from './decisions.ts'

/** Stands at every address of earlier versions. */
export function LegacyRedirect() {
  const { pathname, search } = useLocation()
  const active = usePersonas().active ?? 'guardian'
  const wanted = personaFromQuery(search)
  return (
    <Navigate to={legacyRedirectTarget(pathname, active, wanted, featureFlags.skills())} replace />
  )
}
