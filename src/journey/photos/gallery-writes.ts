import { PhotoLimitError } from '#account/child/errors.ts'
import type { JourneyClient } from '#account/child/journey-client.ts'
import type { PersonPhoto } from '#account/child/records.ts'
import { toUploadStepError } from '#uploads/failures/upload-errors.ts'
import { reportUploadFailure, type UploadFailure } from '#uploads/failures/upload-failure.ts'
import { type Outcome, outcomeOf } from '../reads-and-writes.ts'

/**
 * Shows a change that the service has made, and reads the photos again. The next change starts from
 * what is shown, however late that read arrives.
 */
export type ReloadPhotos = (change: (photos: PersonPhoto[]) => PersonPhoto[]) => Promise<void>

export type GalleryFailure = 'limit' | 'change' | 'unknown' | UploadFailure

export const photosInOrder = (photos: PersonPhoto[]) =>
  [...photos].sort((one, other) => one.orderIndex - other.orderIndex)

const FAILURE_OF_CHANGE = { saved: null, failed: 'change', unknown: 'unknown' } as const

/** Each write ends with what went wrong, or with null. */
export function createGalleryWrites(api: JourneyClient, personId: string, show: ReloadPhotos) {
  async function write<Answer>(
    send: () => Promise<Answer>,
    change: (photos: PersonPhoto[], answer: Answer) => PersonPhoto[],
    isDone: (photos: PersonPhoto[]) => boolean,
  ): Promise<Outcome> {
    let known = (photos: PersonPhoto[]) => photos
    const outcome = await outcomeOf({
      async send() {
        const answer = await send()
        known = (photos) => change(photos, answer)
      },
      async isDone() {
        const stored = photosInOrder(await api.photos(personId))
        known = () => stored
        return isDone(stored)
      },
    })
    // Also after a refusal, which mostly means that somebody else has changed the gallery.
    await show(known)
    return outcome
  }

  const report = (error: unknown) => reportUploadFailure('journey-gallery', error)

  return {
    async add(uploading: Promise<{ attachmentId: string }>): Promise<GalleryFailure | null> {
      let photoRef: string
      let failure: unknown
      try {
        photoRef = (await uploading).attachmentId
      } catch (error) {
        return report(error)
      }
      const isListed = (photos: PersonPhoto[]) => photos.some((one) => one.photoRef === photoRef)
      const outcome = await write(
        () =>
          api.addPhoto(personId, photoRef).catch((error: unknown) => {
            failure = error
            throw error
          }),
        (photos, added) => (isListed(photos) ? photos : [...photos, added]),
        isListed,
      )
      if (outcome !== 'failed') return FAILURE_OF_CHANGE[outcome]
      if (failure instanceof PhotoLimitError) return 'limit'
      return report(toUploadStepError('record', failure))
    },

    async makeMain(id: string): Promise<GalleryFailure | null> {
      const outcome = await write(
        () => api.setMainPhoto(personId, id),
        (photos) => photos.map((one) => ({ ...one, isMain: one.id === id })),
        (photos) => photos.some((one) => one.id === id && one.isMain),
      )
      return FAILURE_OF_CHANGE[outcome]
    },

    async move(shown: PersonPhoto[], id: string, by: 1 | -1): Promise<GalleryFailure | null> {
      const place = shown.findIndex((one) => one.id === id) + by
      const ids = shown.map((one) => one.id).filter((other) => other !== id)
      ids.splice(place, 0, id)
      const outcome = await write(
        () => api.orderPhotos(personId, ids),
        (photos) =>
          photosInOrder(photos.map((one) => ({ ...one, orderIndex: ids.indexOf(one.id) }))),
        (photos) => photos[place]?.id === id,
      )
      return FAILURE_OF_CHANGE[outcome]
    },

    async remove(id: string): Promise<GalleryFailure | null> {
      const outcome = await write(
        () => api.deletePhoto(personId, id),
        (photos) => photos.filter((one) => one.id !== id),
        (photos) => photos.every((one) => one.id !== id),
      )
      return FAILURE_OF_CHANGE[outcome]
    },
  }
}
