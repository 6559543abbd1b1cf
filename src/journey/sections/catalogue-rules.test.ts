import { expect, test } from 'vitest'
import type { CatalogueChoice } from '#account/child/records.ts'
import {
  catalogueSiblings,
  catalogueTarget,
  displacedChoices,
  groupCatalogue,
  visibleCatalogue,
} from './catalogue-rules.ts'

const catalog: CatalogueChoice[] = [
  { key: 'sleeps', group: 'night', excludes: ['wakes'] },
  { key: 'wakes', group: 'night' },
  { key: 'restless', group: 'night', mergedInto: 'wakes' },
  { key: 'cries', group: null, mergedInto: 'wakes' },
  { key: 'naps', group: 'day', retired: true },
  { key: 'bath', group: null },
  { key: 'story', group: 'night' },
]
const keys = (choices: CatalogueChoice[]) => choices.map(({ key }) => key).join(' ')

test.each([
  ['sleeps', 'sleeps', ['sleeps'], ['wakes', 'restless', 'cries']],
  ['wakes', 'wakes', ['wakes', 'restless', 'cries'], ['sleeps']],
  ['cries', 'wakes', ['cries', 'wakes', 'restless'], ['sleeps']],
  ['bath', 'bath', ['bath'], []],
  ['unheard', 'unheard', ['unheard'], []],
])('%s stands for %s, with its siblings and its opposites', (key, target, siblings, displaced) => {
  expect(catalogueTarget(catalog, key)).toBe(target)
  expect(catalogueSiblings(catalog, key)).toEqual(siblings)
  expect(displacedChoices(catalog, key)).toEqual(displaced)
})

test('a merged choice is never offered, a retired one only to those who hold it', () => {
  expect(keys(visibleCatalogue(catalog, () => false))).toBe('sleeps wakes bath story')
  expect(keys(visibleCatalogue(catalog, () => true))).toBe('sleeps wakes naps bath story')
})

test('groups keep the order of the catalogue, after what has no group', () => {
  const grouped = (choices: CatalogueChoice[]) =>
    groupCatalogue(choices).map(([group, members]) => `${group}: ${keys(members)}`)
  expect(grouped(catalog)).toEqual([
    ': cries bath',
    'night: sleeps wakes restless story',
    'day: naps',
  ])
  expect(grouped(catalog.slice(0, 1))).toEqual(['night: sleeps'])
})
