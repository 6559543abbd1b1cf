import { describe, expect, test, vi } from 'vitest'
import type { PersonPhoto } from '#account/child/records.ts'
import { familyOnLab } from '../testing/family-on-lab.ts'
import { createGalleryWrites } from './gallery-writes.ts'

const path = /\/photos/
const looks = (photos: PersonPhoto[]) => photos.map(({ id, isMain }) => [id, isMain])

/** A gallery of three that is never read again by itself, and a fourth photo that is uploaded. */
async function openGallery() {
  const { lab, api, child } = familyOnLab()
  child.addPhotos(4)
  const [, second, , spare] = child.photos() as PersonPhoto[]
  if (!second || !spare) throw new Error('The photos were not added')
  await api.deletePhoto(child.id, spare.id)
  const screen = { photos: await api.photos(child.id) }
  const writes = createGalleryWrites(api, child.id, async (change) => {
    screen.photos = change(screen.photos)
  })
  const does = {
    add: () => writes.add(Promise.resolve({ attachmentId: spare.photoRef })),
    makeMain: () => writes.makeMain(second.id),
    move: () => writes.move(screen.photos, second.id, 1),
    remove: () => writes.remove(second.id),
  }
  return { lab, child, screen, does }
}

vi.spyOn(console, 'warn').mockImplementation(() => {})

describe.each([
  ['add', { cause: 'offline', step: 'record', status: null }],
  ['makeMain', 'change'],
  ['move', 'change'],
  ['remove', 'change'],
] as const)('%s', (name, failure) => {
  test.each([undefined, 'answer', 'request'] as const)(
    'shows what the service holds (lost: %s)',
    async (lose) => {
      const { lab, child, screen, does } = await openGallery()
      const before = looks(screen.photos)
      if (lose) lab.driver.fault({ path, lose })
      expect(await does[name]()).toEqual(lose === 'request' ? failure : null)
      expect(looks(screen.photos)).toEqual(looks(child.photos()))
      if (lose !== 'request') expect(looks(screen.photos)).not.toEqual(before)
    },
  )

  test('does not say that nothing changed when nobody answers', async () => {
    const { lab, does } = await openGallery()
    lab.driver.fault({ path, lose: 'answer', times: 2 })
    expect(await does[name]()).toBe('unknown')
  })
})

test('a gallery that was filled elsewhere says that it is full', async () => {
  const { child, does } = await openGallery()
  child.addPhotos(7)
  expect(await does.add()).toBe('limit')
})
