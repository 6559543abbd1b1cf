/*
 * Decides who may announce, finish, read or remove the files that show a child doing a task. The
 * conversation id carries the decision: its prefix marks the file as evidence and the rest names
 * the child, whose reference is used to look up the caller's role. Announcing and removing take a
 * guardian, while reading takes any role at all. The checks return nothing and throw when they
 * refuse, so callers run them before they write.
 */
import { Malformed } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, Refusal } from '../ground/router.ts'
import { createSkillsAccess } from '../skills/access.ts'
import { MEGABYTE } from './storage.ts'

const PREFIX = 'care-evidence:'
const STEP_PREFIX = 'plan-evidence:'

/**
 * The patterns are anchored at both ends, so a type with parameters, such as "image/png; q=1",
 * does not match although the init route lets it through its own pattern.
 */
const KINDS = new Map([
  ['image', { types: /^image\/(jpeg|png|webp|heic|heif)$/i, ceiling: 10 * MEGABYTE }],
  ['video', { types: /^video\/(mp4|quicktime)$/i, ceiling: 100 * MEGABYTE }],
  ['audio', { types: /^audio\/(mp4|x-m4a|m4a|aac|ogg)$/i, ceiling: 20 * MEGABYTE }],
])

/** Phones give some files no type at all. */
const UNTYPED = 'application/octet-stream'

interface Announced {
  conversationId: string
  contentType: string
  size: number
  filename: string
  kind?: string | null
}

export const evidencePlaceOf = (childRef: string) => PREFIX + childRef
/** What goes with a centre's home task is opened through the plan alone. */
export const stepPlaceOf = (stepId: string) => STEP_PREFIX + stepId
export const isEvidence = (conversationId: string) => conversationId.startsWith(PREFIX)

/** What a family shows of a task is for the guardians, and for practitioners while they are connected. */
export function createEvidenceRules(ground: Ground) {
  const { rightsOf } = createSkillsAccess(ground)
  // Cuts off the prefix by its length without looking at it, so the id must already be known to be
  // evidence. The result is undefined for a caller without rights to the child.
  const roleOf = (caller: Caller, conversationId: string) =>
    rightsOf(caller, conversationId.slice(PREFIX.length))?.role
  const foreign = () => new Refusal(403, 'This is the child of somebody else')

  function checkFamily(caller: Caller, conversationId: string): void {
    if (roleOf(caller, conversationId) !== 'guardian') throw foreign()
  }

  return {
    checkFamily,

    checkUpload(
      caller: Caller,
      { namespace, childRef, planItemId }: Record<string, string | undefined>,
      file: Announced,
    ): void {
      // A file with none of these marks is an ordinary one and passes. A single mark, such as a
      // lone `planItemId`, already demands the full set.
      if (!isEvidence(file.conversationId) && !namespace && !childRef && !planItemId) return
      // The id must repeat `childRef`, because the role is looked up by the id and the task by
      // `childRef`; both have to concern the same child.
      if (!namespace || !childRef || !planItemId || file.conversationId !== PREFIX + childRef) {
        throw new Malformed('body', 'must name the namespace, the child and the task of evidence')
      }
      const kind = KINDS.get(file.kind ?? '')
      if (!kind) throw new Malformed('kind', 'must be image, video or audio')
      checkFamily(caller, file.conversationId)
      // Ties the task to this child. It runs after the guardian check, so strangers get 403
      // whether or not the task exists.
      const sql = 'SELECT 1 FROM planItems WHERE id = ? AND childRef = ?'
      if (!ground.db.get(sql, planItemId, childRef)) throw new Refusal(404, 'There is no such task')
      // An untyped file skips the pattern, but its kind still sets the ceiling below.
      if (file.contentType !== UNTYPED && !kind.types.test(file.contentType)) {
        throw new Refusal(415, 'Files of this type are not taken')
      }
      // A file of exactly the ceiling passes: an image may have 10 * 1,048,576 = 10,485,760 bytes,
      // and one more is refused.
      if (file.size > kind.ceiling) throw new Refusal(413, 'The file is too large')
    },

    /** Stands in for measuring a video: it goes by a word in the file's name. */
    checkLength({ conversationId, kind, filename }: Announced): void {
      if (!isEvidence(conversationId) || kind !== 'video' || !filename.includes('too-long')) return
      const reason = 'CARE_EVIDENCE_DURATION_OVER_CEILING'
      throw new Refusal(422, 'The video is too long', { reason })
    },

    checkReader(caller: Caller, conversationId: string): void {
      // Needs its own line: "plan-evidence:" does not begin with "care-evidence:", so the check
      // below would let these files through. It refuses guardians too.
      if (conversationId.startsWith(STEP_PREFIX)) throw foreign()
      if (isEvidence(conversationId) && !roleOf(caller, conversationId)) throw foreign()
    },
  }
}
