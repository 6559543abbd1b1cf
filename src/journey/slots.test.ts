import { expect, test } from 'vitest'
import { type JourneySlots, offeredSlots } from './slots.ts'

const Screen = () => null
const ALL: Required<JourneySlots> = {
  GrowthPathPage: Screen,
  TherapistsScreen: Screen,
  setupSteps: { DailyLifeStep: Screen, StartingPointQuestions: Screen },
  LumethArea: Screen,
  careHistory: { CareHistoryEntryRow: Screen, CareHistoryView: Screen },
}

test.each([
  [true, false, ['GrowthPathPage', 'TherapistsScreen', 'setupSteps']],
  [false, true, ['LumethArea', 'careHistory']],
])('with skills %s and peer care %s, the journey offers %j', (skills, lumeth, offered) => {
  const on = { skills: () => skills, lumeth: () => lumeth }
  expect(Object.keys(offeredSlots(ALL, on))).toEqual(offered)
})
