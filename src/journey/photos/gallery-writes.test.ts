/*
 * Runs the four gallery writes against a simulated service and compares what the screen shows with
 * what that service holds. `openGallery` builds the gallery and returns one press per kind of
 * write, so that the table below can put `add`, `makeMain`, `move` and `remove` through the same
 * three situations: nothing lost, the answer lost, the request lost. The last test leaves the
 * writes aside and checks how `addingFailure` names a refusal and a silence.
 */
import { describe, expect, test } from 'vitest'
import type { PersonPhoto } from '#account/child/records.ts'
import { HttpError } from '#core/http/http-client.ts'
import { createPresses } from '#core/writes/testing/press.ts'
import { familyOnLab } from '../testing/family-on-lab.ts'
import { addingFailure, createGalleryWrites } from './gallery-writes.ts'

const path = /\/photos/
const looks = (photos: PersonPhoto[]) => photos.map(({ id, isMain }) => [id, isMain])

/** A gallery of three that is never read again by itself, and a fourth photo that is uploaded. */
async function openGallery() {
  const { lab, clock, api, child } = familyOnLab()
  const press = createPresses(clock)
  child.addPhotos(4)
  const [, second, , spare] = child.photos() as PersonPhoto[]
  if (!second || !spare) throw new Error('The photos were not added')
  // Three photos stay in the gallery, while `spare` keeps its `photoRef` here, so that `add` can
  // send it like a fresh upload.
  await api.deletePhoto(child.id, spare.id)
  const screen = { photos: await api.photos(child.id) }
  // Stands in for the reload of the page without reading again: whatever `screen` shows comes from
  // the write's own answer or from its `find`.
  const writes = createGalleryWrites(api, child.id, async (change) => {
    screen.photos = change(screen.photos)
  })
  const does = {
    add: () => press(writes.add(Promise.resolve({ attachmentId: spare.photoRef }))),
    makeMain: () => press(writes.makeMain(second.id)),
    // The second photo is at index 1, so its place becomes 2: first, second, third turns into
    // first, third, second.
    move: () => press(writes.move(screen.photos, second.id, 1)),
    remove: () => press(writes.remove(second.id)),
  }
  return { lab, api, child, spare, screen, does }
}

describe.each(['add', 'makeMain', 'move', 'remove'] as const)('%s', (name) => {
  test.each([undefined, 'answer', 'request'] as const)(
    'shows what the service holds (lost: %s)',
    async (lose) => {
      const { lab, child, screen, does } = await openGallery()
      const before = looks(screen.photos)
      // With a lost answer the service has made the change, and reading the photos again proves
      // it, hence 'saved'. With a lost request that reading finds the old state, hence 'unsure',
      // and the screen must still equal the service.
      if (lose) lab.driver.fault({ path, lose })
      expect(await does[name]()).toBe(lose === 'request' ? 'unsure' : 'saved')
      expect(looks(screen.photos)).toEqual(looks(child.photos()))
      if (lose !== 'request') expect(looks(screen.photos)).not.toEqual(before)
    },
  )

  test('does not say that nothing changed when nobody answers', async () => {
    const { lab, does } = await openGallery()
    // Two losses cover both the change and the read that would have settled it, so nothing can
    // prove either outcome.
    lab.driver.fault({ path, lose: 'answer', times: 2 })
    expect(await does[name]()).toBe('unsure')
  })
})

test('a gallery that was filled elsewhere says that it is full', async () => {
  const { api, child, spare } = await openGallery()
  const failureOf = (work: Promise<unknown>) => work.then(() => null, addingFailure)
  // Three photos and seven more make ten; the one after that is refused with the limit error.
  child.addPhotos(7)
  expect(await failureOf(api.addPhoto(child.id, spare.photoRef))).toBe('limit')
  // `addingFailure` turns 'offline' into 'server' where `navigator.onLine` is true. Expecting
  // 'offline' therefore needs a test environment that does not report being online.
  expect(addingFailure(new HttpError('got no answer'))).toMatchObject({ cause: 'offline' })
})
