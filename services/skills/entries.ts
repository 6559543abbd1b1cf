/*
 * Serves the calls by which people confirm a step, add a note, read the timeline and take back an
 * entry. Each handler first opens a visit, which joins the caller to the profile and carries the
 * checks, the map and the writing. An entry taken back is only marked, so the timeline still lists
 * it, with its retracted flag set.
 */
import { Malformed, numeral, oneOf, optional, text, wholeNumber } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'
import { BY_ID, conflict } from '../journey/store.ts'
import { createEvents, type SkillsEvent } from './events.ts'
import { summariesOf } from './summaries.ts'
import { clientEventId, PROFILE, type Visit, visit } from './visit.ts'

const WAYS = { guardian: 'report at home', practitioner: 'observation at clinic' }

/**
 * The role counts as well as the uid: what someone wrote as a guardian is not theirs to take back
 * as a practitioner.
 */
const isOwn = ({ actor }: Visit, event: SkillsEvent) =>
  event.actorUid === actor.uid && event.actorRole === actor.role

/** What people say of a step, its history, and taking back. */
export function entryRoutes(ground: Ground) {
  const events = createEvents(ground)

  // Retractable follows the same ownership test as the retract call, so the two must change
  // together. Only a note gives out its detail; other types get an empty payload.
  const describe = (at: Visit, event: SkillsEvent) => ({
    seq: event.seq,
    at: new Date(event.at).toISOString(),
    type: event.type,
    actorRole: event.actorRole,
    nodeKey: event.nodeKey,
    ...summariesOf(at.map.step(event.nodeKey), event),
    retracted: event.retracted === 1,
    retractable: !event.retracted && isOwn(at, event),
    payload: event.type === 'note_added' ? { text: event.detail } : {},
  })

  return [
    route(
      'POST',
      `${PROFILE}/assess`,
      {
        ...BY_ID,
        body: {
          nodeKey: text(),
          verdict: oneOf('achieved'),
          method: oneOf('report', 'observation'),
          setting: oneOf('home', 'clinic'),
          clientEventId,
        },
      },
      ({ caller, params, body }) => {
        const at = visit(ground, caller, params.id)
        const way = WAYS[at.actor.role]
        // The two fields are valid only as a pair: a guardian who sends "report" and "clinic"
        // makes "report at clinic", which is refused. This is tested before the rights.
        if (`${body.method} at ${body.setting}` !== way) {
          throw new Malformed('method', `and setting must be ${way}`)
        }
        at.allow('guardian', 'confirm')
        return at.once(body, () => {
          const step = at.step(body.nodeKey)
          const event = at.record({ type: 'assessed', nodeKey: step.key, finding: 'seen' })
          // Asked for after the record, so that the new entry can count in the status sent back.
          const status = at.standing().stateOf(step.key)?.status
          return { seq: event.seq, status, ...summariesOf(step, event) }
        })
      },
    ),

    route(
      'POST',
      `${PROFILE}/notes`,
      {
        ...BY_ID,
        body: {
          nodeKey: text(),
          text: text(/^(?=.*\S).{1,500}$/su, 'must be 1 to 500 characters'),
        },
      },
      ({ caller, params, body }) => {
        const at = visit(ground, caller, params.id)
        at.allow('confirm', 'log', 'read')
        const step = at.step(body.nodeKey)
        const event = at.record({ type: 'note_added', nodeKey: step.key, detail: body.text })
        return { seq: event.seq, ...summariesOf(step, event) }
      },
    ),

    route(
      'GET',
      `${PROFILE}/timeline`,
      { ...BY_ID, query: { node: optional(text()), limit: numeral(1, 201) } },
      ({ caller, params, query }) => {
        const at = visit(ground, caller, params.id)
        const only = query.node && at.step(query.node).key
        // The limit applies after the filter, so entries that are left out use up none of it. With
        // entries 1 to 5 and a limit of 2, the slice keeps 4 and 5 and the answer is 5, 4. A limit
        // of 0 would keep everything, since slice(-0) starts at the front.
        return events
          .of(at.profile.id)
          .filter(({ nodeKey }) => (only ? nodeKey === only : at.sees(at.map.step(nodeKey).branch)))
          .slice(-query.limit)
          .reverse()
          .map((event) => describe(at, event))
      },
    ),

    route(
      'POST',
      `${PROFILE}/retract`,
      { ...BY_ID, body: { eventSeq: wholeNumber(0, Number.MAX_SAFE_INTEGER), clientEventId } },
      ({ caller, params, body }) => {
        const at = visit(ground, caller, params.id)
        return at.once(body, () => {
          const event = events.of(at.profile.id).find(({ seq }) => seq === body.eventSeq)
          // An unknown number, an entry of another profile and someone else's entry all get the
          // same refusal. Ownership is tested before the retracted mark, so ALREADY_RETRACTED is
          // told only to the one who wrote the entry.
          if (!event || !isOwn(at, event)) {
            throw new Refusal(422, 'This is no entry of yours', { code: 'NOT_RETRACTABLE' })
          }
          at.step(event.nodeKey)
          if (event.retracted) throw conflict('ALREADY_RETRACTED', 'It was taken back before')
          at.retract(event)
          return {}
        })
      },
    ),
  ]
}
