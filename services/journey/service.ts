/*
 * Joins the parts of the journey into one service: its schema, seed, driver and routes. It adds
 * two views that no single part could give, a profile that shows how much is filled in and a
 * factsheet of what holds now. Both treat medicines apart from the other sections, because these
 * come from `medications` and the rest from `items`. The views are computed on each request and
 * store nothing.
 */
import { BASES } from '../ground/config.ts'
import { oneOf } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'
import { SECTIONS } from './catalogue.ts'
import { createJourneyDriver } from './driver.ts'
import { createItems } from './items.ts'
import { createMedications } from './medications.ts'
import { abilitiesOf, createPersons } from './persons.ts'
import { createPhotoReader } from './photo-reader.ts'
import { createPhotos } from './photos.ts'
import { seedChildren } from './seed/children.ts'
import { BY_ID, createJourneyStore, journeySchema, type Person } from './store.ts'

/** The children that the families accompany, and all that is known of them. */
export function createJourney(ground: Ground) {
  const store = createJourneyStore(ground)
  const items = createItems(ground)
  const medications = createMedications(ground)

  // Counts what each section of the catalogue holds, in catalogue order, and sums it up as
  // coverage.
  function overviewOf(child: Person) {
    const sections = SECTIONS.map((section, orderIndex) => {
      const isMedication = section.key === 'medication'
      const itemCount = isMedication
        ? medications.takenBy(child.id).length
        : items.itemsOf(child.id, section.key).length
      // Having declared that the child takes no medicine is an answer too, though it leaves the
      // count at 0. With one other section filled, `sectionsWithItems` is then 1 and
      // `sectionsAnswered` is 2.
      const answered = itemCount > 0 || (isMedication && child.noMedicationAt !== null)
      // The default stands before the spread, so a section that sets `exclusiveGroups` itself
      // keeps its own value.
      return { exclusiveGroups: false, ...section, orderIndex, itemCount, answered }
    })
    return {
      sections,
      abilities: abilitiesOf(child),
      coverage: {
        sectionsWithItems: sections.filter(({ itemCount }) => itemCount > 0).length,
        sectionsAnswered: sections.filter(({ answered }) => answered).length,
        sectionsTotal: sections.length,
        note: '',
      },
    }
  }

  // Serves both the factsheet and its share preview, which only adds a flag, so the preview shows
  // what the factsheet holds.
  function factsheetOf(child: Person) {
    // Paused ones too: a client must not let a carer take them for current.
    const taken = medications.takenBy(child.id).map(medications.describe)
    // Used only when no medicine is taken. It keeps "the family says there are none" apart from
    // "nobody has said", which a reader must not confuse. Listed medicines come before a
    // declaration.
    const unlisted = child.noMedicationAt ? 'none_declared' : 'unknown'
    // The medicine section is filtered out of `sections` and appears under `current` instead,
    // where each entry carries its state, so a paused one can be told from an active one.
    return {
      medicationStatus: taken.length > 0 ? 'listed' : unlisted,
      medicationStatusAt: child.noMedicationAt,
      person: { firstName: child.firstName, preferredName: null },
      sections: SECTIONS.filter(({ key }) => key !== 'medication').map(({ key, name }) => ({
        key,
        name,
        items: items.itemsOf(child.id, key).map((item) => ({
          choiceKey: item.choiceKey,
          label: item.label,
          value: item.value,
          since: item.effectiveFrom,
          source: item.source,
          author: item.provenance.authorDisplay,
        })),
      })),
      current: {
        medications: taken.map(({ name, strength, state, currentSchedule }) => ({
          name,
          strength,
          state,
          schedule: currentSchedule,
        })),
      },
      generatedAt: store.now(),
    }
  }

  // Persons, photos and the photo reader are created in place, as only their routes are needed
  // here; items and medicines are shared with the two views above.
  return {
    base: BASES.journeyApiBaseUrl,
    schema: journeySchema,
    seed: seedChildren,
    // Created when the tools are handed over, not together with the service.
    driver: (tools) => createJourneyDriver(ground, tools),
    routes: [
      ...createPersons(ground).routes,
      ...items.routes,
      ...medications.routes,
      createPhotoReader(ground),
      ...createPhotos(ground).routes,

      route('GET', '/v1/persons/:id/profile', BY_ID, ({ caller, params }) =>
        overviewOf(store.ownChild(caller, params.id)),
      ),

      route(
        'GET',
        '/v1/persons/:id/factsheet',
        { ...BY_ID, query: { mode: oneOf('current') } },
        ({ caller, params }) => factsheetOf(store.ownChild(caller, params.id)),
      ),

      route(
        'POST',
        '/v1/persons/:id/factsheet:share-preview',
        { ...BY_ID, body: {} },
        ({ caller, params }) => ({
          ...factsheetOf(store.ownChild(caller, params.id)),
          preview: true,
        }),
      ),
    ],
  } satisfies Service
}
