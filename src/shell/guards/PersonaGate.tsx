import { type ReactNode, useState } from 'react'
import { Navigate, useLocation } from 'react-router'
import { featureFlags } from '#core/config/feature-flags.ts'
import { usePersonas } from '#core/persona/active-persona.ts'
import type { Persona } from '#core/persona/model.ts'
import { decidePersonaGate, personaToSwitchTo } from './decisions.ts'
import { PersonaSwitcher } from './PersonaSwitcher.tsx'

/** The entrance of a persona's home. */
export function PersonaGate({ home, children }: { home: Persona; children?: ReactNode }) {
  const { key, pathname, search } = useLocation()
  const active = usePersonas().active ?? 'guardian'

  // What a link wants counts when it is opened, not later: two tabs with different links would
  // otherwise switch back and forth for ever.
  const [opened, setOpened] = useState<{ at: string; wanted: Persona | null }>()
  if (opened?.at !== key) setOpened({ at: key, wanted: personaToSwitchTo(search, active) })
  const wanted = opened?.wanted ?? null

  const decision = decidePersonaGate(home, active, wanted, pathname, featureFlags.skills())
  if (decision.kind === 'switch') return <PersonaSwitcher key={key} persona={decision.persona} />
  if (decision.kind === 'redirect') return <Navigate to={decision.to} replace />
  return children
}
