import { type ComponentType, createContext, useContext } from 'react'
import type { Person } from '#account/child/records.ts'
import type { featureFlags } from '#core/config/feature-flags.ts'

interface SetupStepProps {
  personId: string
  name: string
  onDone: () => void
  onLater: () => void
}

/** What other features put into the journey. Nothing leads to what is not there. */
export interface JourneySlots {
  GrowthPathPage?: ComponentType<{ person: Person; onBack: () => void }>
  TherapistsScreen?: ComponentType<{ person: Person; onBack: () => void }>
  /** The wizard's last two steps. */
  setupSteps?: {
    DailyLifeStep: ComponentType<SetupStepProps & { ageYears: number | null }>
    StartingPointQuestions: ComponentType<SetupStepProps & { titleAs: 'h1' }>
  }
  LumethArea?: ComponentType<{ person: Person; onOpenProfileSection: (key: string) => void }>
  careHistory?: {
    CareHistoryEntryRow: ComponentType<{ onOpen: () => void }>
    CareHistoryView: ComponentType<{ personId: string; onBack: () => void }>
  }
}

/** Those that this deployment has switched on. */
export function offeredSlots(
  { GrowthPathPage, TherapistsScreen, setupSteps, LumethArea, careHistory }: JourneySlots,
  on: Pick<typeof featureFlags, 'skills' | 'lumeth'>,
): JourneySlots {
  return {
    ...(on.skills() && { GrowthPathPage, TherapistsScreen, setupSteps }),
    ...(on.lumeth() && { LumethArea, careHistory }),
  }
}

export const JourneySlotsContext = createContext<JourneySlots>({})

export const useJourneySlots = () => useContext(JourneySlotsContext)
