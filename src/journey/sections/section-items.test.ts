import { QueryClient } from '@tanstack/react-query'
import { describe, expect, onTestFinished, test } from 'vitest'
import type { OverviewSection, ProfileItem } from '#account/child/records.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { createPresses } from '#core/writes/testing/press.ts'
import { AMIR, ELHAM, MARYAM } from '../../../services/testing/people.ts'
import { familyOnLab } from '../testing/family-on-lab.ts'
import { type Words, wordsFrom } from './item-label.ts'
import { createSectionItems } from './section-items.ts'

const ITEMS = /\/profile-items/
const named = (items: Pick<ProfileItem, 'choiceKey' | 'value'>[]) =>
  items.map(({ choiceKey, value }) => choiceKey ?? value)

/** A section that is never read again by itself, as when every reload fails. */
async function openSection(sectionKey: string, held: string[] = [], phone = ELHAM) {
  const { lab, api, child, clock } = familyOnLab(phone)
  const press = createPresses(clock)
  for (const choiceKey of held) child.addItem({ sectionKey, choiceKey })
  const { sections } = await api.profileOverview(child.id)
  const section = sections.find(({ key }) => key === sectionKey) as OverviewSection
  const cache = new QueryClient()
  const items = createSectionItems(api, cache, child.id, sectionKey)
  const read = () => cache.fetchQuery({ ...items.read, gcTime: Number.POSITIVE_INFINITY })
  await read()
  onTestFinished(() => {
    expect(lab.complaints).toEqual([])
    lab.close()
  })
  const list = () => cache.getQueryData<ProfileItem[]>(items.read.queryKey) ?? []
  return {
    api,
    cache,
    child,
    clock,
    items,
    otherParent: lab.driver.child(AMIR),
    read,
    list,
    fault: lab.driver.fault,
    loseReads: (times = 1) =>
      lab.driver.fault({ method: 'GET', path: '/items', lose: 'request', times }),
    press,
    toggle: (key: string) => press(items.toggle(section, key)),
    expectBoth(expected: string[]) {
      expect(named(child.items(sectionKey)), 'stored').toEqual(expected)
      expect(named(list()), 'shown').toEqual(expected)
    },
  }
}

describe('a tapped choice', () => {
  describe.each([
    ['bothers', ['sudden_sounds', 'crowds'], 'loud_sounds', ['crowds', 'loud_sounds']],
    [
      'does_alone',
      ['eats_alone', 'washes_alone'],
      'eats_not_yet',
      ['washes_alone', 'eats_not_yet'],
    ],
    ['likes', ['cars'], 'trains', ['cars', 'trains']],
    ['watch_out', ['epilepsy', 'adhd'], 'seizures', ['adhd']],
  ])('in %s, beside %j: %s', (sectionKey, held, key, after) => {
    test.each([
      [undefined, 'saved', after],
      ['answer', 'saved', after],
      ['request', 'failed', held],
    ] as const)('with %s lost it is %s', async (lose, outcome, expected) => {
      const { fault, toggle, expectBoth } = await openSection(sectionKey, held)
      if (lose) fault({ path: ITEMS, lose })
      expect(await toggle(key)).toBe(outcome)
      expectBoth([...expected])
    })
  })

  test('is released under each of its keys, and can be chosen again at once', async () => {
    const { toggle, expectBoth } = await openSection('watch_out', ['seizures', 'epilepsy'])
    await toggle('seizures')
    expectBoth([])
    await toggle('seizures')
    expectBoth(['seizures'])
  })

  test('is put back on after it was taken off without an answer', async () => {
    const { fault, loseReads, toggle, read, expectBoth } = await openSection('watch_out', [
      'allergy',
    ])
    fault({ path: ITEMS, lose: 'answer' })
    loseReads()
    expect(await toggle('allergy')).toBe('unsure')
    await read()
    expectBoth([])
    expect(await toggle('allergy')).toBe('saved')
    expectBoth(['allergy'])
  })

  test('that the other parent has changed already is no failure', async () => {
    const { api, child, list, read, toggle, expectBoth } = await openSection('calms', ['music'])
    await api.removeProfileItem(list()[0]?.id ?? '')
    child.addItem({ sectionKey: 'calms', choiceKey: 'water' })
    expect([await toggle('music'), await toggle('water')]).toEqual(['saved', 'saved'])
    await read()
    expectBoth(['water'])
  })

  test('takes away a care sheet that was made before it', async () => {
    const { cache, child, toggle } = await openSection('watch_out')
    const sheet = queryKeys.journey.factsheet(child.id)
    cache.setQueryData(sheet, { sections: [] })
    await toggle('allergy')
    expect(cache.getQueryData(sheet)).toBeUndefined()
  })

  test('is not taken back by a read that set out before it', async () => {
    const { fault, read, toggle, expectBoth } = await openSection('calms')
    let answer = () => {}
    fault({ path: '/items', delay: new Promise<void>((resolve) => (answer = resolve)) })
    const late = read().catch(() => {})
    await toggle('music')
    answer()
    await late
    expectBoth(['music'])
  })
})

describe('own words', () => {
  const bath = wordsFrom('', 'A bath')

  test.each([
    ['answer', 'A bath', ['A bath']],
    ['answer', 'A bath, not too warm', ['A bath, not too warm']],
    ['answer', 'A story', ['A bath', 'A story']],
    ['request', 'A bath', ['A bath']],
    ['request', 'A story', ['A story']],
  ] as const)('with the %s lost, then saved as "%s", are %j', async (lose, value, expected) => {
    const { items, press, fault, loseReads, expectBoth } = await openSection('calms')
    const words = items.beginAdding()
    const save = (one: Words) => press(words(one))
    fault({ path: ITEMS, lose })
    loseReads(5)
    expect([await save(bath), await save(bath)]).toEqual(['unsure', 'unsure'])
    expect(await save(wordsFrom('', value))).toBe('saved')
    expectBoth([...expected])
  })

  test('are not taken for saved because the same were written before', async () => {
    const { items, press, fault, expectBoth } = await openSection('calms')
    fault({ path: ITEMS, lose: 'answer' })
    expect(await press(items.beginAdding()(bath))).toBe('saved')
    fault({ path: ITEMS, lose: 'request' })
    expect(await press(items.beginAdding()(bath))).toBe('failed')
    expectBoth(['A bath'])
  })

  test.each([
    ['saved', undefined, 'A bath', ['A bath', 'A bath']],
    ['found', 'answer', 'A bath', ['A bath', 'A bath']],
    ['corrected', 'request', 'A bath, warm', ['A bath', 'A bath, warm']],
  ] as const)(
    'that are %s leave alone what the other parent has written in the same words',
    async (_, lose, value, expected) => {
      const opened = await openSection('bothers', [], MARYAM)
      const { child, items, press, fault, loseReads, otherParent } = opened
      const before = child.items('bothers').length
      const words = items.beginAdding()
      otherParent.addItem({ sectionKey: 'bothers', ...bath })
      if (lose) {
        fault({ path: ITEMS, lose })
        loseReads()
        expect(await press(words(bath))).toBe('unsure')
      }
      expect(await press(words(wordsFrom('', value)))).toBe('saved')
      expect(named(child.items('bothers')).slice(before)).toEqual(expected)
    },
  )

  test('that arrive after they were given up are not sent again', async () => {
    const { items, press, child, fault, expectBoth } = await openSection('calms')
    const words = items.beginAdding()
    const save = () => press(words(bath))
    fault({ path: ITEMS, answer: { status: 504 } })
    expect(await save()).toBe('failed')
    child.addItem({ sectionKey: 'calms', ...bath })
    expect(await save()).toBe('saved')
    expectBoth(['A bath'])
  })

  test('that complete what had arrived stand above older ones that land late', async () => {
    const { api, items, press, list, clock, fault, loseReads, expectBoth } =
      await openSection('calms')
    const words = items.beginAdding()
    const save = (value: string) => press(words(wordsFrom('', value)))
    fault({ path: ITEMS, lose: 'answer' })
    loseReads()
    expect(await save('A bath')).toBe('unsure')
    fault({ method: 'PATCH', path: ITEMS, answer: { status: 504 } })
    expect(await save('A bath, warm')).toBe('failed')
    expect(await save('A bath, warm, not hot')).toBe('saved')
    await api.updateProfileItem(list()[0]?.id ?? '', wordsFrom('', 'A bath, warm'))
    await clock.advance(200_000)
    expectBoth(['A bath, warm, not hot'])
  })

  test('that are found saved fill a section that has been opened again', async () => {
    const { items, press, cache, fault, loseReads, expectBoth } = await openSection('calms')
    const words = items.beginAdding()
    const save = () => press(words(bath))
    fault({ path: ITEMS, lose: 'answer' })
    loseReads()
    expect(await save()).toBe('unsure')
    await cache.resetQueries()
    expect(await save()).toBe('saved')
    expectBoth(['A bath'])
  })

  test.each([
    ['the text', { title: '', value: 'A warm bath' }, { label: 'Evening', value: 'A warm bath' }],
    [
      'the title',
      { title: 'Before bed', value: 'A bath' },
      { label: 'Before bed', value: 'A shower' },
    ],
  ])('change only %s, and leave the rest to the other parent', async (_, typed, expected) => {
    const { api, child, items, press, read, list } = await openSection('calms')
    const id = child.addItem({ sectionKey: 'calms', ...bath })
    await read()
    const save = items.beginEditing(list()[0] as ProfileItem)
    await api.updateProfileItem(id, { label: 'Evening', value: 'A shower' })
    if (typed.title === '') await read()
    expect(await press(save(wordsFrom(typed.title, typed.value)))).toBe('saved')
    expect(child.items('calms')).toMatchObject([expected])
  })

  test.each(['answer', 'request'] as const)(
    'are edited once and deleted, though each %s is lost at first',
    async (lose) => {
      const { api, items, press, list, fault, loseReads, expectBoth } = await openSection('calms')
      await press(items.beginAdding()(bath))
      const item = list()[0] as ProfileItem
      async function twice(write: () => Promise<unknown>, reads: number) {
        fault({ path: ITEMS, lose })
        loseReads(reads)
        expect([await write(), await write()]).toEqual(['unsure', 'saved'])
      }

      const save = items.beginEditing(item)
      await twice(() => press(save(wordsFrom('', 'A shower'))), 2)
      expectBoth(['A shower'])
      expect(await api.itemHistory(item.id)).toMatchObject({
        current: { label: 'A shower' },
        previous: [bath],
      })
      await twice(() => press(items.remove(item.id)), 1)
      expectBoth([])
    },
  )

  const night = { label: 'Night', value: 'A bath' }
  const warm = 'A bath, not too warm'
  test.each([
    ['the text', bath, wordsFrom('', warm), night],
    ['the title', wordsFrom('Evening', 'A bath'), night, { label: 'Evening', value: warm }],
  ])('of which %s is corrected keep what the other parent has corrected', async (...row) => {
    const [, before, typed, other] = row
    const { api, child, items, press, list, read, expectBoth } = await openSection('calms')
    child.addItem({ sectionKey: 'calms', ...before })
    await read()
    const item = list()[0] as ProfileItem
    const save = items.beginEditing(item)
    await api.updateProfileItem(item.id, other)
    expect(await press(save(typed))).toBe('saved')
    expectBoth([warm])
    expect(list()).toMatchObject([{ label: 'Night' }])
  })
})
