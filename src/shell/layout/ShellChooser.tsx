import type { ReactNode } from 'react'
import { useLocation } from 'react-router'
import { featureFlags, isAssistantShell } from '#core/config/feature-flags.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { isStagePath } from '#core/navigation/tabs.ts'
import type { Persona } from '#core/persona/model.ts'
import { ScreenShape } from '#ui/screen/LazyScreen.tsx'
import { useKeptChild } from '../registration/kept-child.ts'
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
export function ShellChooser(props: ShellChooserProps) {
  const child = useKeptChild()
  if (props.persona === 'practitioner' || !child) return <Shell {...props} />
  return child === 'unknown' ? <ScreenShape /> : <props.slots.KeptChildStep form={child} />
}

function Shell({ persona = 'guardian', slots, children }: ShellChooserProps) {
  const { pathname } = useLocation()
  const isFullCall = useCallStore(
    ({ activeSession, sessionView }) => activeSession !== null && sessionView === 'full',
  )
  const inCall = isFullCall || pathname.startsWith('/call/') || isStagePath(pathname)

  const hasPersonaShell = persona === 'practitioner' || isAssistantShell()
  const FamilyShell = featureFlags.assistantShell() ? AssistantShell : LegacyChatShell
  return hasPersonaShell ? (
    <PersonaShell persona={persona} inCall={inCall} slots={slots}>
      {children}
    </PersonaShell>
  ) : (
    <FamilyShell inCall={inCall} slots={slots}>
      {children}
    </FamilyShell>
  )
}
