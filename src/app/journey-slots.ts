import type { JourneySlots } from '#journey/slots.ts'
import { CareHistoryEntryRow } from '#lumeth/history/CareHistoryEntryRow.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'

/** What the features put into the journey, each as a `lazyPart`. The journey minds the switches. */
export const journeySlots: JourneySlots = {
  TherapistsScreen: lazyPart(
    () => import('#care/family/TherapistsScreen.tsx').then((m) => m.TherapistsScreen),
    ({ onBack }) => ({ isOpen: true, close: onBack }),
  ),
  GrowthPathPage: lazyPart(
    () => import('#skills/path/GrowthPathPage.tsx').then((m) => m.GrowthPathPage),
    ({ onBack }) => ({ isOpen: true, close: onBack }),
  ),
  LumethArea: lazyPart(
    () => import('#lumeth/area/LumethArea.tsx').then((m) => m.LumethArea),
    ({ onOpenProfileSection }) => ({ isOpen: true, close: () => onOpenProfileSection('') }),
  ),
  careHistory: {
    CareHistoryEntryRow,
    CareHistoryView: lazyPart(
      () => import('#lumeth/history/CareHistoryView.tsx').then((m) => m.CareHistoryView),
      ({ onBack }) => ({ isOpen: true, close: onBack }),
    ),
  },
  setupSteps: {
    DailyLifeStep: lazyPart(
      () => import('#skills/questions/DailyLifeStep.tsx').then((m) => m.DailyLifeStep),
      ({ onLater }) => ({ isOpen: true, close: onLater }),
    ),
    StartingPointQuestions: lazyPart(
      () =>
        import('#skills/questions/StartingPointQuestions.tsx').then(
          (m) => m.StartingPointQuestions,
        ),
      ({ onLater }) => ({ isOpen: true, close: onLater }),
    ),
  },
}
