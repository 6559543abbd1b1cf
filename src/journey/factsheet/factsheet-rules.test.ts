import { expect, test } from 'vitest'
import { normaliseFactsheet } from '#account/child/normalise.ts'
import { emptyImportantSections, isEmptySheet } from './factsheet-rules.ts'

const empty = (key: string) => ({ key, items: [] })
const filled = (key: string) => ({ key, items: [{ value: 'Music' }] })

test('the important sections that are there and empty are named, the most needed first', () => {
  const { sections } = normaliseFactsheet({
    sections: [empty('watch_out'), empty('likes'), filled('does_alone'), empty('calms')],
  })
  expect(emptyImportantSections(sections)).toEqual(['calms', 'watch_out'])
})

test.each([
  [{ medicationStatus: 'listed' }, true],
  [{ medicationStatus: 'none_declared' }, false],
  [{ current: { medications: [{ name: 'Zinc' }] } }, false],
  [{ sections: [empty('calms'), filled('likes')] }, false],
])('a sheet with %j is empty: %s', (content, isEmpty) => {
  expect(isEmptySheet(normaliseFactsheet({ sections: [empty('calms')], ...content }))).toBe(isEmpty)
})
