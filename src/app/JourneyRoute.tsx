import { JourneyPage } from '#journey/home/JourneyPage.tsx'
import { journeySlots } from './journey-slots.ts'

/** Apart from the route table, whose file would otherwise list all that the slots can fetch. */
export function JourneyRoute({ today }: { today?: boolean }) {
  return <JourneyPage today={today} slots={journeySlots} />
}
