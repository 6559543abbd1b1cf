/*
 * Serves what a family records of a home task, and takes in the photos and videos for it. A file
 * is announced, uploaded and then completed; only after that may a progress entry name it, and it
 * is read back through that entry. Files are tied to their step by the place that `stepPlaceOf`
 * gives, both when they are announced and when they are looked up. Writing also requires that the
 * task is not for somebody else, while reading only requires that the caller can see it.
 */
import { stepPlaceOf } from '../attachments/evidence.ts'
import { type Attachment, createStorage, MEGABYTE } from '../attachments/storage.ts'
import { notFound } from '../centres/store.ts'
import { listOf, optional, text, wholeNumber } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, Refusal, route } from '../ground/router.ts'
import { byIdAndVerb, conflict } from '../journey/store.ts'
import { once } from '../skills/once.ts'
import { createSteps } from './steps.ts'

/**
 * The patterns are anchored, so a type with parameters after it does not match. The ceilings are
 * inclusive and in bytes.
 */
const KINDS = [
  { kind: 'image', types: /^image\/(jpeg|png|webp|heic|heif)$/i, ceiling: 25 * MEGABYTE },
  { kind: 'video', types: /^video\/(mp4|quicktime|webm)$/i, ceiling: 512 * MEGABYTE },
]

/** Larger files are measured as they go by, and not kept. */
const MOST_KEPT = 25 * MEGABYTE

/**
 * All such refusals share one code; `reason` tells them apart where it is given.
 */
const rejected = (message: string, reason?: string) =>
  new Refusal(422, message, { code: 'evidence_rejected', reason })

/**
 * Includes files that were announced but never completed, so callers must look at `completed`
 * themselves.
 */
export const evidenceOf = ({ db }: Ground, stepId: string) =>
  db.all<Attachment>(
    'SELECT * FROM attachments WHERE conversationId = ? ORDER BY rowid',
    stepPlaceOf(stepId),
  )

/** What a family records of a home task, and the photo or video that goes with it. */
export function createProgress(ground: Ground) {
  const steps = createSteps(ground)
  const storage = createStorage(ground)

  const seen = (caller: Caller, id: string) => steps.seenBy(caller, steps.tasks.find(id)).step

  function checkAssignee(caller: Caller, id: string): void {
    if (seen(caller, id).isForOthers) {
      throw new Refusal(403, 'This is for somebody else to do', { code: 'not_the_assignee' })
    }
  }

  // Searches this step's files only, so an attachment of another step counts as not found.
  const fileOf = (stepId: string, attachmentId: string) =>
    evidenceOf(ground, stepId).find(({ id }) => id === attachmentId)

  // The key is optional here: without one, each request writes anew. `about` keeps uses apart, so
  // one key `k` on step `s` becomes `progress s k` for a note and `evidence s k` for a file.
  function keyed({ uid }: Caller, headers: Headers, about: string, write: () => object) {
    const key = headers.get('idempotency-key')
    return key ? once(ground, uid, `${about} ${key}`, write) : write()
  }

  const step = '/v1/steps/:id'
  const byId = { bearer: true, params: { id: text() } } as const
  const withKey = { ...byId, headers: ['idempotency-key'] } as const

  return [
    route('GET', `${step}/progress`, byId, ({ caller, params }) =>
      steps.progressOf(seen(caller, params.id).id),
    ),

    route(
      'POST',
      `${step}/progress`,
      { ...withKey, body: { note: optional(text()), attachmentRefs: optional(listOf(text(), 5)) } },
      ({ caller, params: { id }, body, headers }) => {
        checkAssignee(caller, id)
        return keyed(caller, headers, `progress ${id}`, () => {
          // One unknown or incomplete file refuses the whole entry. A missing or empty list
          // passes, as a note needs no file.
          if (body.attachmentRefs?.some((ref) => !fileOf(id, ref)?.completed)) {
            throw new Refusal(422, 'No such file of this task', { code: 'evidence_not_found' })
          }
          return steps.record(id, body)
        })
      },
    ),

    route(
      'POST',
      `${step}/evidence`,
      {
        ...withKey,
        body: {
          contentType: text(),
          size: wholeNumber(0, Number.MAX_SAFE_INTEGER),
          filename: text(),
        },
      },
      ({ caller, params: { id }, body, headers, origin }) => {
        checkAssignee(caller, id)
        // Without a match the empty object leaves `kind` undefined, which the next check refuses
        // before the ceiling of 0 matters.
        const { kind, ceiling = 0 } = KINDS.find(({ types }) => types.test(body.contentType)) ?? {}
        if (!kind) {
          throw new Refusal(422, 'Neither photo nor video', { code: 'evidence_type_not_allowed' })
        }
        // This is the size the client states. An image of exactly 25 megabytes passes and one byte
        // more does not, though a video of that size would.
        if (body.size > ceiling) throw rejected('It is too large', 'EVIDENCE_SIZE_OVER_CEILING')
        if (body.filename.includes('over-quota')) throw rejected('The storage quota is used up')
        const file = { ...body, kind, uid: caller.uid, conversationId: stepPlaceOf(id) }
        // The last argument is false above 25 megabytes. Only videos get there, since the ceiling
        // for images is the same number.
        return keyed(caller, headers, `evidence ${id}`, () =>
          storage.expect(file, origin, body.size <= MOST_KEPT),
        )
      },
    ),

    route(
      'POST',
      `${step}/evidence/:act`,
      { bearer: true, params: { id: text(), ...byIdAndVerb('complete').params } },
      ({ caller, params: { id, act } }) => {
        checkAssignee(caller, id)
        const file = fileOf(id, act[0])
        if (!file) throw notFound('evidence_not_found')
        // Completing is what lets a progress entry name the file, so the bytes must have arrived
        // first.
        if (!storage.hasArrived(file.id)) throw conflict('evidence_missing', 'It has not arrived')
        storage.complete(file.id)
      },
    ),

    route(
      'GET',
      `${step}/progress/:progressId/evidence/:attachmentId`,
      { bearer: true, params: { id: text(), progressId: text(), attachmentId: text() } },
      ({ caller, params: { id, progressId, attachmentId }, origin }) => {
        const entry = steps.progressOf(seen(caller, id).id).find((one) => one.id === progressId)
        // The entry itself must name the file; belonging to the same step is not enough. An
        // unknown entry, an unnamed file and a missing file all end in the same 404.
        const file = entry?.attachmentRefs.includes(attachmentId) && fileOf(id, attachmentId)
        if (!file) throw notFound('evidence_not_found')
        const { filename, kind, contentType } = file
        return { ...storage.sign(file.id, 'GET', origin), filename, kind, contentType }
      },
    ),
  ]
}
