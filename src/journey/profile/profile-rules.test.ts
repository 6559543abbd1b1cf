import { expect, test } from 'vitest'
import { normaliseMedicationStatus, normaliseOverview } from '#account/child/normalise.ts'
import { coverageOf, viewInForce } from './profile-rules.ts'

const sections = [
  { key: 'calms', itemCount: 2 },
  { key: 'likes', itemCount: 2, answered: false },
  { key: 'bothers', itemCount: 0, answered: true },
  { key: 'watch_out', itemCount: 0 },
  { key: 'medication', itemCount: 0 },
]
const takesNone = normaliseMedicationStatus({ takesMedication: false })

test.each([
  ['the count of the service holds', { sectionsAnswered: 0 }, takesNone, 0],
  ['taking no medication is an answer', {}, takesNone, 3],
  ['an unknown status is none', {}, undefined, 2],
])('coverage: %s', (_, counted, status, filled) => {
  const overview = normaliseOverview({ sections, coverage: { sectionsTotal: 9, ...counted } })
  expect(coverageOf(overview, status)).toEqual({ filled, total: 9 })
})

const withPath = { GrowthPathPage: () => null }

test.each([
  ['', withPath, 'growth'],
  ['', {}, null],
  ['section=calms', withPath, null],
  ['section=calms&view=carer', {}, 'carer'],
  ['view=therapists', withPath, null],
])('on the today tab "%s" with %o shows the view %s', (search, slots, view) => {
  expect(viewInForce(new URLSearchParams(search), slots, 'growth')).toBe(view)
})
