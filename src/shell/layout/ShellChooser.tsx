import type { ReactNode } from 'react'
import { useLocation } from 'react-router'
import { featureFlags, isAssistantShell } from '#core/config/feature-flags.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { isStagePath } from '#core/navigation/tabs.ts'
import type { Persona } from '#core/persona/model.ts'
import { AssistantShell } from './AssistantShell.tsx'
import { LegacyChatShell } from './LegacyChatShell.tsx'
import { PersonaShell } from './PersonaShell.tsx'
import type { ShellSlots } from './shell-slots.ts'

interface ShellChooserProps {
  persona?: Persona
  slots: ShellSlots
  children: ReactNode
}

/** Draws the pages of a signed-in person in the layout that this deployment gives them. */
export function ShellChooser({ persona = 'guardian', slots, children }: ShellChooserProps) {
  const { pathname } = useLocation()
  const isFullCall = useCallStore(
    ({ activeSession, sessionView }) => activeSession !== null && sessionView === 'full',
  )
  const inCall = isFullCall || pathname.startsWith('/call/') || isStagePath(pathname)

  const hasPersonaShell = persona === 'practitioner' || isAssistantShell()
  const Shell = featureFlags.assistantShell() ? AssistantShell : LegacyChatShell
  return hasPersonaShell ? (
    <PersonaShell persona={persona} inCall={inCall} slots={slots}>
      {children}
    </PersonaShell>
  ) : (
    <Shell inCall={inCall} slots={slots}>
      {children}
    </Shell>
  )
}
