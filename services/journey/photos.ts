/*
 * Keeps a child's photos in order, with one of them marked as the main one. Adding, choosing the
 * main photo and deleting each do their part to keep that mark on exactly one photo while the
 * gallery is not empty. Positions come from `orderIndex`, which may have gaps after a deletion
 * until the next reordering numbers the photos afresh.
 */
import { listOf, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, route } from '../ground/router.ts'
import { BY_ID, byIdAndVerb, conflict, createJourneyStore } from './store.ts'

/**
 * Limits both the gallery and the list of ids in a reordering.
 */
const MOST_PHOTOS = 10

interface Photo {
  id: string
  personId: string
  photoRef: string
  addedAt: string
  isMain: number
  orderIndex: number
}

const describe = ({ personId, isMain, ...photo }: Photo) => ({ ...photo, isMain: isMain === 1 })

/** A child's gallery. As long as it holds any photo, one is the main one. */
export function createPhotos(ground: Ground) {
  const store = createJourneyStore(ground)

  // The sort matters beyond display: `add` takes the last entry as the highest index, and deletion
  // takes the first as the next main photo.
  const galleryOf = (personId: string) =>
    store.all<Photo>('personPhotos', personId).sort((a, b) => a.orderIndex - b.orderIndex)

  function add(personId: string, photoRef: string) {
    store.photoName(personId, photoRef)
    const gallery = galleryOf(personId)
    if (gallery.length >= MOST_PHOTOS) throw conflict('PHOTO_LIMIT', 'The gallery is full')
    const last = gallery.at(-1)
    // The first photo becomes the main one at index 0. Later ones go one past the last index, not
    // to the gallery's length: after 0, 1, 2 lose their 1, the next is 3, where the length would
    // repeat 2.
    const place = { isMain: last ? 0 : 1, orderIndex: last ? last.orderIndex + 1 : 0 }
    return describe(
      store.add('personPhotos', { personId, photoRef, addedAt: store.now(), ...place }),
    )
  }

  function makeMain({ id, personId }: Photo): void {
    // One statement sets the chosen row to 1 and the child's other rows to 0, so there is no
    // moment with two main photos or none.
    ground.db.run('UPDATE personPhotos SET isMain = (id = ?) WHERE personId = ?', id, personId)
  }

  function own(caller: Caller, personId: string, photoId: string): Photo {
    store.ownChild(caller, personId)
    return store.own<Photo>(caller, 'personPhotos', photoId)
  }

  const photosOf = (personId: string) => galleryOf(personId).map(describe)
  const base = '/v1/persons/:id/photos'

  const routes = [
    route('GET', base, BY_ID, ({ caller, params }) =>
      photosOf(store.ownChild(caller, params.id).id),
    ),

    route('POST', base, { ...BY_ID, body: { photoRef: text() } }, ({ caller, params, body }) =>
      add(store.ownChild(caller, params.id).id, body.photoRef),
    ),

    route(
      'PUT',
      `${base}/:act`,
      { bearer: true, params: { id: text(), ...byIdAndVerb('main').params } },
      ({ caller, params }) => makeMain(own(caller, params.id, params.act[0])),
    ),

    route(
      'PUT',
      `${base}:order`,
      { ...BY_ID, body: { ids: listOf(text(), MOST_PHOTOS) } },
      ({ caller, params, body: { ids } }) => {
        const gallery = galleryOf(store.ownChild(caller, params.id).id)
        // Equal length and the presence of each gallery id together rule out repeats and foreign
        // ids. For a gallery of a, b, c the list a, a, b fails because c is missing.
        if (ids.length !== gallery.length || gallery.some(({ id }) => !ids.includes(id))) {
          throw conflict('GALLERY_CHANGED', 'These are not the photos of the gallery')
        }
        for (const photo of gallery) {
          // Positions become 0, 1, 2 and so on, which also closes gaps left by deletions.
          store.change('personPhotos', photo, { orderIndex: ids.indexOf(photo.id) })
        }
      },
    ),

    route(
      'DELETE',
      `${base}/:photoId`,
      { bearer: true, params: { id: text(), photoId: text() } },
      ({ caller, params }) => {
        const photo = own(caller, params.id, params.photoId)
        // Removed before the gallery is read again, so the deleted photo cannot be picked as the
        // new main one. An emptied gallery is left without one.
        store.remove('personPhotos', photo.id)
        const [first] = galleryOf(photo.personId)
        if (photo.isMain && first) makeMain(first)
      },
    ),
  ]

  return { routes, photosOf, add }
}
