import type { Ground } from '../ground/ground.ts'
import { createItems } from '../journey/items.ts'
import { createMedications } from '../journey/medications.ts'
import { abilitiesOf, ageOf } from '../journey/persons.ts'
import { createPhotos } from '../journey/photos.ts'
import type { Person } from '../journey/store.ts'
import { createLumethStore } from './store.ts'

/** What a connected family reads, and what families are matched by. */
export const OPEN_SECTIONS = [
  'talks_understands',
  'bothers',
  'calms',
  'likes',
  'day_and_night',
  'does_alone',
] as const

/** What a family may open to a host. */
export const SHAREABLE_SECTIONS = [...OPEN_SECTIONS, 'watch_out', 'medication'] as const

const AGE_BANDS = [
  [5, '3_5'],
  [9, '6_9'],
  [13, '10_13'],
  [17, '14_17'],
] as const

/** A child's profile as other families get it: no surname, no birthday, and nobody who wrote it. */
export function createProfiles(ground: Ground) {
  const store = createLumethStore(ground)
  const { itemsOf } = createItems(ground)
  const medications = createMedications(ground)
  const { photosOf } = createPhotos(ground)

  function ageBandOf({ dateOfBirth }: Person): string {
    const years = ageOf(dateOfBirth, store.instant())
    return AGE_BANDS.find(([upTo]) => years <= upTo)?.[1] ?? '18_plus'
  }

  return {
    ageBandOf,
    talksOf: (child: Person) => abilitiesOf(child).talks,
    hasItems: ({ id }: Person, section: string) => itemsOf(id, section).length > 0,

    choicesOf: ({ id }: Person, sections: readonly string[]) =>
      sections.flatMap((key) => itemsOf(id, key).flatMap(({ choiceKey }) => choiceKey ?? [])),

    /** A paused medicine is left out: a host must not give it. */
    dosesOf: ({ id }: Person) =>
      medications
        .allOf(id)
        .filter(({ state }) => state === 'active')
        .map(medications.describe)
        .map(({ name, asNeeded, currentSchedule }) => ({
          name,
          asNeeded,
          times: currentSchedule?.times ?? [],
        })),

    share: (child: Person, sections: readonly string[]) => ({
      person: { firstName: child.firstName, ageBand: ageBandOf(child), sex: child.sex },
      sections: sections.map((key) => ({
        key,
        items: itemsOf(child.id, key).map(({ choiceKey, label, value }) => ({
          choiceKey,
          label,
          value,
        })),
      })),
      photos: photosOf(child.id).map(({ id, photoRef, isMain }) => ({ id, photoRef, isMain })),
    }),
  }
}
