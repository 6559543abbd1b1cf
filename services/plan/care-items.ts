/*
 * Keeps the tasks that practitioners give to a child's family, with the files the family attaches
 * to them, and serves both over HTTP. Each plan route first calls `visit`, which settles the
 * caller's rights and narrows the tasks to those the caller may find. Giving, completing and
 * attaching then run through `keyed`, so that a repeated request does not write twice. A task's
 * status is not stored but worked out whenever the task is described. The functions returned
 * beside the routes check no rights, since the driver and the seeds call them directly.
 */
import { evidencePlaceOf } from '../attachments/evidence.ts'
import { Malformed, moment, oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, Refusal, route } from '../ground/router.ts'
import { byIdAndVerb, conflict } from '../journey/store.ts'
import { createSkillsAccess, isGranted } from '../skills/access.ts'
import { mapOf, toolsOf } from '../skills/map.ts'
import { once } from '../skills/once.ts'

/**
 * Only the evidence route enforces this: with four files a fifth is taken, with five the next is
 * refused. `attach` itself does not count.
 */
const MOST_EVIDENCE = 5

/** Instants are kept as they go over the wire. */
export const careItemsSchema = `
  CREATE TABLE planItems (
    id TEXT PRIMARY KEY, childRef TEXT, assignerUid TEXT, nodeKey TEXT, toolId TEXT, title TEXT,
    instructions TEXT, dueAt TEXT, createdAt TEXT, doneAt TEXT, note TEXT, paused INTEGER
  ) STRICT;
  CREATE TABLE planEvidence (
    objectId TEXT PRIMARY KEY, itemId TEXT, kind TEXT, uploadedAt TEXT, seenAt TEXT
  ) STRICT;
`

export interface NewTask {
  nodeKey: string
  toolId: string
  title: string
  instructions?: string
  dueAt?: string
}

interface Item extends NewTask {
  id: string
  childRef: string
  assignerUid: string
  createdAt: string
  doneAt: string | null
  note: string | null
  /**
   * Holds 0 or 1, as the strict table has an INTEGER column here and no boolean type.
   */
  paused: number
}

interface Piece {
  objectId: string
  kind: string
  uploadedAt: string
  seenAt: string | null
}

const notFound = () => new Refusal(404, 'There is nothing of this id', { code: 'NOT_FOUND' })
const forbidden = (code: string) => new Refusal(403, 'This is not for you to do', { code })

/** The tasks that practitioners give a family, and what the family shows of them. */
export function createCareItems(ground: Ground) {
  const { db, clock, random } = ground
  const access = createSkillsAccess(ground)
  const now = () => new Date(clock.now()).toISOString()

  // `rowid` follows the order of insertion, so the list does not depend on `createdAt`, which a
  // set-back clock may have stamped.
  const rowsOf = (childRef: string) =>
    db.all<Item>('SELECT * FROM planItems WHERE childRef = ? ORDER BY rowid', childRef)

  const evidenceOf = (itemId: string) =>
    db.all<Piece>(
      'SELECT objectId, kind, uploadedAt, seenAt FROM planEvidence WHERE itemId = ? ORDER BY rowid',
      itemId,
    )

  // The order of the checks matters. A finished task stays `done` after its practitioner loses the
  // grant, and a lost grant outranks a pause.
  function statusOf({ doneAt, paused, childRef, assignerUid }: Item) {
    if (doneAt) return 'done'
    if (!access.grantOf(childRef, assignerUid)) return 'assigner_disconnected'
    return paused ? 'assigner_paused' : 'open'
  }

  function describe(item: Item) {
    // The columns named here are kept out of `told`, and the rest goes out as it is. A new column
    // would therefore reach clients unless it is listed here.
    const { childRef, assignerUid, doneAt, note, paused, ...told } = item
    return {
      ...told,
      origin: 'practitioner',
      status: statusOf(item),
      reminder: null,
      completion: doneAt ? { at: doneAt, note } : null,
      evidence: evidenceOf(item.id),
    }
  }

  function give(childRef: string, assignerUid: string, task: NewTask): string {
    const id = random.id()
    // `task` is spread first, so that nothing in it can replace the id, child, assigner or time
    // set here.
    db.put('planItems', { ...task, id, childRef, assignerUid, createdAt: now(), paused: 0 })
    return id
  }

  // A second call overwrites the first time and note, so the route looks at `doneAt` before it
  // calls this.
  const complete = (id: string, note: string | null = null) =>
    void db.run('UPDATE planItems SET doneAt = ?, note = ? WHERE id = ?', now(), note, id)

  function attach(itemId: string, objectId: string, kind: string): Piece {
    const piece = { objectId, kind, uploadedAt: now(), seenAt: null }
    db.put('planEvidence', { ...piece, itemId })
    return piece
  }

  // `coalesce` keeps the time of the first look; marking the same file again changes nothing.
  const markSeen = (objectId: string) =>
    void db.run(
      'UPDATE planEvidence SET seenAt = coalesce(seenAt, ?) WHERE objectId = ?',
      now(),
      objectId,
    )

  /** The family finds all tasks, a practitioner those she gave. */
  function visit(caller: Caller, childRef: string, role?: 'guardian' | 'practitioner') {
    const rights = access.rightsOf(caller, childRef)
    if (!rights) throw forbidden('care_not_connected')
    if (role && role !== rights.role) throw forbidden(`${role}_only`)
    // Reads the table at each call, so `item` also finds what was written after `visit` returned.
    // Giving and completing rely on this for their answers.
    const all = () =>
      rowsOf(childRef).filter((one) => rights.role === 'guardian' || one.assignerUid === caller.uid)
    function item(id: string): Item {
      const found = all().find((one) => one.id === id)
      // A task of another child, or one that another practitioner gave, gets the same 404 as an id
      // that does not exist.
      if (!found) throw notFound()
      return found
    }
    return { rights, all, item }
  }

  function keyed(caller: Caller, headers: Headers, write: () => object) {
    const key = headers.get('idempotency-key')
    if (!key) throw new Malformed('header idempotency-key', 'is missing')
    return once(ground, caller.uid, key, write)
  }

  // Deleting and marking go by the object id alone. This must run before them, to tie the file to
  // a task that the caller may find.
  function checkPiece(item: Item, objectId: string): void {
    if (!evidenceOf(item.id).some((piece) => piece.objectId === objectId)) throw notFound()
  }

  const plan = '/v1/children/:childRef/plan'
  const childRef = text(/^journey:./, 'must begin with journey:')
  const withKey = { bearer: true, headers: ['idempotency-key'] } as const

  const routes = [
    route(
      'GET',
      plan,
      { bearer: true, params: { childRef }, query: { origin: oneOf('practitioner') } },
      ({ caller, params }) => ({ items: visit(caller, params.childRef).all().map(describe) }),
    ),

    route(
      'POST',
      `${plan}/items`,
      {
        ...withKey,
        params: { childRef },
        body: {
          nodeKey: text(),
          toolId: text(),
          title: text(),
          dueAt: optional(moment),
          instructions: optional(text(/^(?=.*\S).{1,2000}$/su, 'must be 1 to 2000 characters')),
        },
      },
      ({ caller, params, body, headers }) => {
        const { rights, item } = visit(caller, params.childRef, 'practitioner')
        if (rights.level === 'read') throw forbidden('care_level_read_only')
        const step = mapOf(ground).step(body.nodeKey)
        if (!isGranted(rights, step.branch)) throw forbidden('care_branch_not_granted')
        // A tool of another step is refused, and so is a step's own `.session_protocol`.
        const isTool = toolsOf(step).some(({ id }) => id === body.toolId)
        if (!isTool || body.toolId.endsWith('.session_protocol')) {
          throw new Malformed('toolId', 'must be a tool of this step that is meant for families')
        }
        // The checks above stay outside `keyed`, so they also run for a repeated key: whoever has
        // lost the grant since is refused.
        return keyed(caller, headers, () => describe(item(give(params.childRef, caller.uid, body))))
      },
    ),

    route(
      'POST',
      `${plan}/items/:act`,
      {
        ...withKey,
        params: { childRef, ...byIdAndVerb('complete').params },
        body: { note: optional(text()) },
      },
      ({ caller, params, body, headers }) => {
        const { item } = visit(caller, params.childRef, 'guardian')
        const [id] = params.act
        return keyed(caller, headers, () => {
          // Checked inside `keyed`, so a repeat with the same key is not mistaken for a second
          // completion; a new key on a finished task gets the conflict.
          if (item(id).doneAt) throw conflict('ALREADY_DONE', 'This is done already')
          complete(id, body.note)
          return describe(item(id))
        })
      },
    ),

    route(
      'POST',
      `${plan}/items/:id/evidence`,
      {
        ...withKey,
        params: { childRef, id: text() },
        body: { objectId: text(), kind: oneOf('image', 'video', 'audio') },
      },
      ({ caller, params, body: { objectId, kind }, headers }) => {
        const { id } = visit(caller, params.childRef, 'guardian').item(params.id)
        return keyed(caller, headers, () => {
          // The file must lie in this child's evidence place, be of the kind the request names,
          // and be completed. One that was merely announced does not count.
          const isUploaded = db.get(
            'SELECT 1 FROM attachments WHERE id = ? AND conversationId = ? AND kind = ? AND completed',
            objectId,
            evidencePlaceOf(params.childRef),
            kind,
          )
          if (!isUploaded) throw new Refusal(422, 'This is no such file of this child')
          // `objectId` is the table's primary key, so a file can belong to one task only. Asking
          // first gives the client a conflict with a code instead of a failed insert.
          if (db.get('SELECT 1 FROM planEvidence WHERE objectId = ?', objectId)) {
            throw conflict('EVIDENCE_ATTACHED', 'This file belongs to a task already')
          }
          if (evidenceOf(id).length >= MOST_EVIDENCE) throw conflict('EVIDENCE_LIMIT', 'It is full')
          return attach(id, objectId, kind)
        })
      },
    ),

    route(
      'DELETE',
      `${plan}/items/:id/evidence/:objectId`,
      { bearer: true, params: { childRef, id: text(), objectId: text() } },
      ({ caller, params }) => {
        checkPiece(visit(caller, params.childRef, 'guardian').item(params.id), params.objectId)
        // Removes the link to the task and leaves the row in `attachments` alone.
        db.run('DELETE FROM planEvidence WHERE objectId = ?', params.objectId)
      },
    ),

    route(
      'POST',
      `${plan}/items/:id/evidence/:act`,
      { bearer: true, params: { childRef, id: text(), ...byIdAndVerb('seen').params } },
      ({ caller, params }) => {
        const [objectId] = params.act
        checkPiece(visit(caller, params.childRef, 'practitioner').item(params.id), objectId)
        markSeen(objectId)
      },
    ),
  ]

  // Takes no caller and so shows the tasks of every practitioner, as a guardian would find them.
  const of = (childRef: string) => rowsOf(childRef).map(describe)

  return { routes, of, give, complete, attach, markSeen }
}
