import type { ConfirmRole } from '../api/records.ts'

export interface PractitionerPersona {
  persona: 'practitioner'
  /** "confirm" or "log"; anything else only reads. */
  level: string
  /** The branches that the family granted; null for all. */
  branches: readonly string[] | null
  /** The steps whose confirmation this practitioner may take back. */
  mine: ReadonlySet<string>
  childRef: string | null
  /** To be called when something was refused: the family may have changed the access, or ended it. */
  onAccessLost(): void
}

/** Who is looking at a growth screen. */
export type GrowthPersona = { persona: 'family' } | PractitionerPersona

export const familyPersona: GrowthPersona = { persona: 'family' }

export const practitionerPersonaOf = (persona: GrowthPersona): PractitionerPersona | null =>
  persona.persona === 'practitioner' ? persona : null

/** What a screen offers to whoever is looking. The services check every write themselves. */
export interface GrowthPermissions {
  /** The home plan, and "I've seen it". */
  familyActions: boolean
  confirm: boolean
  ask: boolean
  assign: boolean
  note: boolean
}

/** Whether the family shows the branch to whoever is looking. */
export const isBranchShared = (persona: GrowthPersona, branch: string) =>
  persona.persona === 'family' || (persona.branches?.includes(branch) ?? true)

export function GrowthPermissions(
  persona: GrowthPersona,
  branch: string,
  confirmRoles: readonly ConfirmRole[] = [],
): GrowthPermissions {
  if (persona.persona === 'family') {
    return { familyActions: true, confirm: false, ask: true, assign: false, note: false }
  }
  const allowed = isBranchShared(persona, branch)
  const confirms = allowed && persona.level === 'confirm'
  const logs = confirms || (allowed && persona.level === 'log')
  return {
    familyActions: false,
    confirm: confirms && confirmRoles.includes('practitioner'),
    ask: confirms,
    assign: logs && persona.childRef !== null,
    note: allowed,
  }
}

export const canAskOnBranch = (persona: GrowthPersona, branch: string) =>
  GrowthPermissions(persona, branch).ask
