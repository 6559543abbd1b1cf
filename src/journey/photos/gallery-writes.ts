import { PhotoLimitError } from '#account/child/errors.ts'
import type { JourneyClient } from '#account/child/journey-client.ts'
import type { PersonPhoto } from '#account/child/records.ts'
import { statusOf } from '#core/http/failure.ts'
import { isSameContent } from '#core/page/same-content.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { newUuid } from '#lib/write-ids.ts'
import { toUploadStepError } from '#uploads/failures/upload-errors.ts'
import { classifyUploadFailure, type UploadFailure } from '#uploads/failures/upload-failure.ts'

/**
 * Shows a change that the service has made, and reads the photos again. The next change starts from
 * what is shown, however late that read arrives.
 */
export type ReloadPhotos = (change: (photos: PersonPhoto[]) => PersonPhoto[]) => Promise<void>

export const photosInOrder = (photos: PersonPhoto[]) =>
  [...photos].sort((one, other) => one.orderIndex - other.orderIndex)

/** Why a photo was not added: it did not get through, or the gallery did not take it. */
export function addingFailure(failure: unknown): 'limit' | UploadFailure {
  if (failure instanceof PhotoLimitError) return 'limit'
  const why = classifyUploadFailure(toUploadStepError('record', failure))
  // This is said once the photo was looked for in vain, and by then the line may be back.
  const isBack = why.cause === 'offline' && why.step === 'record' && navigator.onLine
  return isBack ? { ...why, cause: 'server' } : why
}

/** What one write sets of a gallery: its main photo, its order, or whether one of its photos is there. */
type Setting = Record<string, unknown>
type GalleryWrite = Write<unknown, unknown, Setting>

export function createGalleryWrites(api: JourneyClient, personId: string, show: ReloadPhotos) {
  const readPhotos = async () => photosInOrder(await api.photos(personId))

  function write<Answer>(
    carries: Setting,
    send: () => Promise<Answer>,
    change: (photos: PersonPhoto[], answer: Answer) => PersonPhoto[],
    isDone: (photos: PersonPhoto[]) => boolean,
  ): GalleryWrite {
    let known = (photos: PersonPhoto[]) => photos
    return {
      carries,
      second: 'nothing',
      isRecord: true,
      async send() {
        const answer = await send()
        known = (photos) => change(photos, answer)
      },
      async find() {
        const stored = await readPhotos()
        known = () => stored
        return isDone(stored)
      },
      // Also after a refusal, which mostly means that somebody else has changed the gallery.
      refresh: () => show(known),
    }
  }

  return {
    /** Each photo is known by its own upload, and stands beside the others. */
    add(uploading: Promise<{ attachmentId: string }>): GalleryWrite {
      let photoRef = ''
      const isListed = (photos: PersonPhoto[]) => photos.some((one) => one.photoRef === photoRef)
      /** Deletes copies: a browser repeats by itself what it sent over a connection that was cut. */
      async function keepOne() {
        const [first, ...echoes] = (await readPhotos()).filter((one) => one.photoRef === photoRef)
        for (const { id } of echoes) await api.deletePhoto(personId, id)
        return first
      }
      return {
        ...write(
          { [newUuid()]: true },
          async () => {
            const added = await api.addPhoto(personId, photoRef)
            return (await keepOne().catch(() => null)) ?? added
          },
          (photos, added) => (isListed(photos) ? photos : [...photos, added]),
          isListed,
        ),
        // Without the upload there is nothing to send.
        async known() {
          photoRef = (await uploading).attachmentId
        },
      }
    },

    makeMain: (id: string) =>
      write(
        { main: id },
        () => api.setMainPhoto(personId, id),
        (photos) => photos.map((one) => ({ ...one, isMain: one.id === id })),
        // Also if somebody has deleted it since.
        (photos) => !photos.some((one) => one.id === id && !one.isMain),
      ),

    move(shown: PersonPhoto[], id: string, by: 1 | -1): GalleryWrite {
      const place = shown.findIndex((one) => one.id === id) + by
      const ids = shown.map((one) => one.id).filter((other) => other !== id)
      ids.splice(place, 0, id)
      return write(
        { order: ids },
        () => api.orderPhotos(personId, ids),
        (photos) =>
          photosInOrder(photos.map((one) => ({ ...one, orderIndex: ids.indexOf(one.id) }))),
        // Others may have been added or deleted meanwhile.
        (photos) => {
          const left = photos.map((one) => one.id).filter((one) => ids.includes(one))
          return isSameContent(
            left,
            ids.filter((one) => left.includes(one)),
          )
        },
      )
    },

    remove: (id: string) =>
      write(
        { [id]: false },
        // A 404 says that the photo is deleted already, by an earlier try or on another device.
        () =>
          api.deletePhoto(personId, id).catch((failure: unknown) => {
            if (statusOf(failure) !== 404) throw failure
          }),
        (photos) => photos.filter((one) => one.id !== id),
        (photos) => photos.every((one) => one.id !== id),
      ),
  }
}
