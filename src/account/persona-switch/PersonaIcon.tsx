import { Stethoscope, UsersRound } from 'lucide-react'
import type { Persona } from '#core/persona/model.ts'

export function PersonaIcon({ persona }: { persona: Persona }) {
  return persona === 'guardian' ? <UsersRound /> : <Stethoscope />
}
