import { tabStorage } from '#core/page/storage.ts'

export type JourneyArea = 'profile' | 'lumeth'

const STORAGE_KEY = 'journey:area'

export const readJourneyArea = (): JourneyArea =>
  tabStorage.read(STORAGE_KEY) === 'lumeth' ? 'lumeth' : 'profile'

export function writeJourneyArea(area: JourneyArea): void {
  tabStorage.write(STORAGE_KEY, area)
}

interface Place {
  query: URLSearchParams
  today: boolean
  hasLumeth: boolean
}

export function areaAt({ query, today, hasLumeth }: Place) {
  const isAsked = query.get('area') === 'lumeth'
  const isStale = isAsked && !hasLumeth
  const area: JourneyArea = isAsked && hasLumeth ? 'lumeth' : 'profile'
  const isInside = query.has('section') || query.has('view')
  return { area, isStale, drawsTop: !today && (isStale || !isInside) }
}

/** The query that takes the place of the one that the page was opened with; null leaves it. */
export function arrivalQuery(place: Place, remembered: JourneyArea): string | null {
  const { isStale, drawsTop } = areaAt(place)
  if (isStale) return ''
  const isPlain = drawsTop && !place.query.has('area')
  return isPlain && place.hasLumeth && remembered === 'lumeth' ? 'area=lumeth' : null
}
