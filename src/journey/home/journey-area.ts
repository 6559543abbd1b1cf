import { tabStorage } from '#core/page/storage.ts'
import { JOURNEY_AREA_KEY } from '#core/session/page-session.ts'

export type JourneyArea = 'profile' | 'lumeth'

export const readJourneyArea = (): JourneyArea =>
  tabStorage.read(JOURNEY_AREA_KEY) === 'lumeth' ? 'lumeth' : 'profile'

export function writeJourneyArea(area: JourneyArea): void {
  tabStorage.write(JOURNEY_AREA_KEY, area)
}

interface Place {
  query: URLSearchParams
  /** A section or a view is open. */
  isInside: boolean
  today: boolean
  hasLumeth: boolean
}

export function areaAt({ query, isInside, today, hasLumeth }: Place) {
  const isAsked = query.get('area') === 'lumeth'
  const isStale = isAsked && !hasLumeth
  const area: JourneyArea = isAsked && hasLumeth ? 'lumeth' : 'profile'
  const drawsTop = !isInside || (isStale && !today)
  return { area, isStale, drawsTop, hasSwitch: drawsTop && hasLumeth && !today }
}

/** The query that takes the place of the one that the page was opened with; null leaves it. */
export function arrivalQuery(place: Place, remembered: JourneyArea): string | null {
  const { isStale, hasSwitch } = areaAt(place)
  if (isStale) return ''
  return hasSwitch && !place.query.has('area') && remembered === 'lumeth' ? 'area=lumeth' : null
}
