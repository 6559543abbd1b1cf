import type { Ground } from '../ground/ground.ts'
import type { DriverTools } from '../ground/service.ts'
import { createItems, type Words } from './items.ts'
import {
  createMedications,
  medicationStatusOf,
  type NewMedication,
  type NewSchedule,
} from './medications.ts'
import { createPhotos } from './photos.ts'
import { storeDrawing } from './seed/drawings.ts'
import { createJourneyStore } from './store.ts'

/** What is true of a family's child, and what others change about it while a test looks on. */
export function createJourneyDriver(ground: Ground, tools: DriverTools) {
  const store = createJourneyStore(ground)
  const items = createItems(ground)
  const medications = createMedications(ground)
  const photos = createPhotos(ground)

  /** The child of whoever has this number. Medicines are named by their names. */
  function child(phone: string) {
    const { uid } = tools.person(phone)
    const person = () => {
      const found = store.childOf(uid)
      if (!found) throw new Error(`${phone} has no child`)
      return found
    }
    const { id } = person()
    const named = (name: string) => {
      const found = medications.allOf(id).find((medication) => medication.name === name)
      if (!found) throw new Error(`There is no medicine named ${name}`)
      return found
    }

    return {
      id,
      person,
      items: (sectionKey: string) => items.itemsOf(id, sectionKey),
      suggestions: () => items.suggestionsOf(id),
      medications: () => medications.allOf(id).map(medications.describe),
      medication: (name: string) => medications.describe(named(name)),
      reminder: (name: string) => medications.reminderOf(named(name)),
      medicationStatus: () => medicationStatusOf(person()),
      photos: () => photos.photosOf(id),

      /** Also a choice that is retired or merged; it displaces nothing. */
      addItem: (fact: Parameters<typeof items.record>[2], source?: 'center' | 'skills') =>
        items.record(id, uid, fact, source).id,
      removeItem: items.remove,
      suggest: (words: Words) => items.suggest(id, words),
      addMedication: (medication: NewMedication) => medications.create(id, medication).id,
      setSchedule: (name: string, schedule: NewSchedule) =>
        medications.setSchedule(named(name), schedule),
      /** As the other parent does. */
      correctMedication: (name: string, texts: Partial<Record<'strength' | 'note', string>>) =>
        void store.change('medications', named(name), texts),
      /** As a centre does, in words of its own. */
      prescribe: (name: string, schedule: Parameters<typeof medications.prescribe>[1]) =>
        medications.prescribe(named(name), schedule),
      setMedicationState: (name: string, verb: 'pause' | 'resume' | 'stop') =>
        void medications.setState(named(name), verb),
      addPhotos(count: number): void {
        for (let index = 0; index < count; index++) {
          photos.add(id, storeDrawing(ground, uid, id, index))
        }
      },
    }
  }

  return { child }
}
