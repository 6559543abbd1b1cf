import { QueryClient } from '@tanstack/react-query'
import { describe, expect, onTestFinished, test } from 'vitest'
import type { OverviewSection, ProfileItem } from '#account/child/records.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { createPresses } from '#core/writes/testing/press.ts'
import { AMIR, ELHAM, MARYAM } from '../../../services/testing/people.ts'
import { familyOnLab } from '../testing/family-on-lab.ts'
import { itemText } from './item-label.ts'
import { createSectionItems } from './section-items.ts'

const ITEMS = /\/profile-items/
const named = (items: Pick<ProfileItem, 'choiceKey' | 'label' | 'value'>[]) =>
  items.map((item) => item.choiceKey ?? itemText(item))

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
  const loseReads = (times = 1) =>
    lab.driver.fault({ method: 'GET', path: '/items', lose: 'request', times })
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
    loseReads,
    press,
    /** Presses, gets no answer, and cannot look at once either. */
    pressUnanswered<Known, Words>(one: Write<unknown, Known, Words>, lose: 'answer' | 'request') {
      lab.driver.fault({ path: ITEMS, lose })
      return press({ ...one, send: (id) => one.send(id).finally(() => loseReads()) })
    },
    toggle: (key: string) => press(items.toggle(section, key, list())),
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
      ['request', 'unsure', held],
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
  const bath = { value: 'A bath' }
  const warm = { value: 'A bath, not too warm' }

  test.each([
    ['answer', bath, 'saved', ['A bath']],
    ['answer', warm, 'earlier', ['A bath']],
    ['request', bath, 'saved', ['A bath']],
    ['request', warm, 'saved', ['A bath, not too warm']],
  ] as const)(
    'with the %s lost, then sent as %j, are %s',
    async (lose, next, outcome, expected) => {
      const { items, press, pressUnanswered, expectBoth } = await openSection('calms')
      expect(await pressUnanswered(items.add(bath), lose)).toBe('unsure')
      expect(await press(items.add(next))).toBe(outcome)
      expectBoth([...expected])
    },
  )

  test('are not taken for saved because the same were written before', async () => {
    const { items, press, fault, expectBoth } = await openSection('calms')
    fault({ path: ITEMS, lose: 'answer' })
    expect(await press(items.add(bath))).toBe('saved')
    fault({ path: ITEMS, lose: 'request' })
    expect(await press(items.add(bath))).toBe('unsure')
    expectBoth(['A bath'])
  })

  test.each([
    ['saved', undefined, bath, ['A bath', 'A bath']],
    ['found', 'answer', bath, ['A bath', 'A bath']],
    ['corrected', 'request', warm, ['A bath', 'A bath, not too warm']],
  ] as const)(
    'that are %s leave alone what the other parent has written in the same words',
    async (_, lose, next, expected) => {
      const opened = await openSection('bothers', [], MARYAM)
      const { child, items, press, pressUnanswered, otherParent } = opened
      const before = child.items('bothers').length
      otherParent.addItem({ sectionKey: 'bothers', label: 'A bath', value: 'A bath' })
      if (lose) expect(await pressUnanswered(items.add(bath), lose)).toBe('unsure')
      expect(await press(items.add(next))).toBe('saved')
      expect(named(child.items('bothers')).slice(before)).toEqual(expected)
    },
  )

  test.each(['answer', 'request'] as const)(
    'are edited once and deleted, though each %s is lost at first',
    async (lose) => {
      const opened = await openSection('calms')
      const { api, items, press, pressUnanswered, list, expectBoth } = opened
      await press(items.add(bath))
      const item = list()[0] as ProfileItem
      const edit = () => items.edit(item, { value: 'A shower' })
      expect([await pressUnanswered(edit(), lose), await press(edit())]).toEqual([
        'unsure',
        'saved',
      ])
      expectBoth(['A shower'])
      expect(await api.itemHistory(item.id)).toMatchObject({
        current: { label: 'A shower' },
        previous: [{ label: 'A bath', value: 'A bath' }],
      })
      const remove = () => items.remove(list()[0] as ProfileItem)
      expect([await pressUnanswered(remove(), lose), await press(remove())]).toEqual([
        'unsure',
        'saved',
      ])
      expectBoth([])
    },
  )

  test.each([
    [
      'A bath',
      { value: 'Warm water ' },
      { label: 'Evening', value: 'A bath' },
      'Evening: Warm water',
    ],
    [
      'A bath',
      { title: ' Before bed' },
      { label: 'A shower', value: 'A shower' },
      'Before bed: A shower',
    ],
    ['Bedtime', { title: '' }, { value: 'A shower' }, 'A shower'],
    ['Bedtime', { title: 'A' }, { value: 'A shower' }, 'A shower'],
  ])('under "%s" are changed only by %j, and the other parent’s stay', async (...row) => {
    const [label, touched, meanwhile, expected] = row
    const { api, child, items, press, fault, read, list, expectBoth } = await openSection('calms')
    const id = child.addItem({ sectionKey: 'calms', label, value: 'A bath' })
    await read()
    const item = list()[0] as ProfileItem
    await api.updateProfileItem(id, meanwhile)
    fault({ method: 'PATCH', path: ITEMS, lose: 'answer' })
    expect(await press(items.edit(item, touched))).toBe('saved')
    expectBoth([expected])
  })

  test('that the other parent has changed are shown before they are replaced or deleted', async () => {
    const { api, child, items, press, read, list, expectBoth } = await openSection('calms')
    const id = child.addItem({ sectionKey: 'calms', label: 'A bath', value: 'A bath' })
    await read()
    const edit = () => items.edit(list()[0] as ProfileItem, { value: 'A warm bath' })
    await api.updateProfileItem(id, { label: 'Never alone', value: 'Never alone' })
    expect(await press(edit())).toBe('refused')
    expectBoth(['Never alone'])
    expect(await press(edit())).toBe('saved')
    expectBoth(['A warm bath'])
    const remove = () => items.remove(list()[0] as ProfileItem)
    await api.updateProfileItem(id, { value: 'Never alone' })
    expect([await press(remove()), await press(remove())]).toEqual(['refused', 'saved'])
    expectBoth([])
  })
})
