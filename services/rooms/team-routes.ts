/*
 * Maps the addresses of a room's staff console to the methods of `staffOf`. `read` and `write`
 * hold the common steps: the route takes the call apart by its shapes, `staffOf` is made for the
 * room and the caller, and one action or answer runs on it. Whether the caller's rank is enough is
 * decided in there, so these routes look only at the form of the input.
 */
import {
  flag,
  Malformed,
  numeral,
  oneOf,
  optional,
  type Shape,
  text,
  type Values,
  wholeNumber,
} from '../ground/fields.ts'
import { type Route, route } from '../ground/router.ts'
import { anyText } from './membership.ts'
import { reasonId } from './reports.ts'
import type { StaffOf } from './team.ts'

type Staff = ReturnType<StaffOf>

const MANAGE = '/chat-v2/rooms/:roomId/manage'

/** The addresses of the staff console. */
export function createTeamRoutes(staffOf: StaffOf): Route[] {
  // `staffOf` runs anew for each call and throws for whoever is not in the team, so `answer` never
  // sees a stranger. The cast gives back the type of `query`, the shape handed to the route.
  const read = <S extends Shape>(
    path: string,
    query: S,
    answer: (staff: Staff, query: Values<S>) => object,
  ) =>
    route('GET', MANAGE + path, { bearer: true, params: { roomId: text() }, query }, (call) =>
      answer(staffOf(call.params.roomId, call.caller.uid), call.query as Values<S>),
    )

  /** ":id" in the path names a person, a message or a report. Without `body` the call has none. */
  const write = <S extends Shape>(
    method: string,
    path: string,
    body: S | undefined,
    act: (staff: Staff, id: string, body: Values<S>) => void,
  ) => {
    // Optional because some paths, such as '/controls' and '/roles/cohost', have no ":id". Their
    // actions get an empty text for it and ignore it.
    const params = { roomId: text(), id: optional(text()) }
    return route(method, MANAGE + path, { bearer: true, params, body }, (call) => {
      act(
        staffOf(call.params.roomId, call.caller.uid),
        call.params.id ?? '',
        call.body as Values<S>,
      )
      // Actions refuse by throwing, so whoever gets here has succeeded, also when there was
      // nothing to change.
      return { ok: true }
    })
  }

  // The roles 'cohost' and 'moderator' get one address to give and one to take each. 'host' and
  // 'company' have none, so they cannot be handed out or withdrawn here.
  return [
    read('', {}, (staff) => staff.overview()),
    read('/members', { search: optional(anyText), cursor: optional(numeral(0)) }, (staff, query) =>
      staff.members(query.search, query.cursor),
    ),
    read('/restricted', {}, (staff) => ({ restricted: staff.restricted() })),
    read('/banned', {}, (staff) => ({ banned: staff.banned() })),
    read('/controls', {}, (staff) => staff.controls()),
    read('/pins', {}, (staff) => ({ pins: staff.pins() })),
    read('/audit', {}, (staff) => ({ entries: staff.history() })),
    read(
      '/reports',
      { state: oneOf('all', 'new', 'reviewing', 'resolved', 'dismissed') },
      (staff, { state }) => ({ reports: staff.reports(state) }),
    ),

    write('POST', '/members/:id/warn', { reasonId, note: optional(anyText) }, (staff, id, body) =>
      staff.warn(id, body.reasonId, body.note),
    ),
    write(
      'POST',
      '/members/:id/restrict',
      { minutes: wholeNumber(10, 43_201), reasonId },
      (staff, id, body) => staff.pause(id, body.minutes, body.reasonId),
    ),
    write('DELETE', '/members/:id/restrict', undefined, (staff, id) => staff.liftPause(id)),
    write('POST', '/members/:id/remove', {}, (staff, id) => staff.remove(id)),
    write('POST', '/members/:id/ban', { reasonId }, (staff, id, body) =>
      staff.ban(id, body.reasonId),
    ),
    write('POST', '/members/:id/unban', {}, (staff, id) => staff.unban(id)),
    ...(['cohost', 'moderator'] as const).flatMap((role) => [
      write('POST', `/roles/${role}`, { uid: text() }, (staff, _, { uid }) =>
        staff.appoint(uid, role),
      ),
      write('DELETE', `/roles/${role}/:id`, undefined, (staff, id) => staff.takeRole(id, role)),
    ]),
    write(
      'PUT',
      '/controls',
      { slowModeSeconds: optional(wholeNumber(0, 3601)), readOnly: optional(flag) },
      (staff, _, { slowModeSeconds, readOnly }) => {
        // Exactly one of the two must be there. With neither, both sides are true and the call is
        // refused; with both, both sides are false and it is refused too; with one they differ and
        // it passes.
        if ((slowModeSeconds === undefined) === (readOnly === undefined)) {
          throw new Malformed('body', 'must have either slowModeSeconds or readOnly')
        }
        // Compared with undefined and not tested for truth, because 0 and false are real settings.
        if (slowModeSeconds !== undefined) staff.setSlowMode(slowModeSeconds)
        if (readOnly !== undefined) staff.setReadOnly(readOnly)
      },
    ),
    write('DELETE', '/pins/:id', undefined, (staff, id) => staff.unpin(id)),
    write(
      'PATCH',
      '/reports/:id',
      { state: oneOf('resolved', 'dismissed'), actionSummary: optional(text()) },
      (staff, id, body) => staff.decideReport(id, body.state, body.actionSummary),
    ),
    write('POST', '/messages/:id/remove', { reasonId }, (staff, id, body) =>
      staff.removeMessage(id, body.reasonId),
    ),
  ]
}
