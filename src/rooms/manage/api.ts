/*
 * Maps what staff can do in a room to HTTP requests, and the answers of reads to typed records.
 * `at` builds the path below the room's `manage` segment, and the readers of records.ts shape what
 * comes back, while writes return whatever the request helper gives. Nothing is kept here between
 * calls, so caching and the handling of failures lie with the callers.
 */
import type { HttpOptions } from '#core/http/http-client.ts'
import { ROOMS_BASE } from '#core/records/room.ts'
import { fieldsOf, nonEmptyTextOrNull } from '#lib/readers.ts'
import { listIn } from '../api/records.ts'
import { requestsBelow } from '../api/requests.ts'
import {
  auditEntryOf,
  bannedMemberOf,
  manageMemberOf,
  manageOverviewOf,
  managePinOf,
  restrictedMemberOf,
  roomControlsOf,
  roomReportOf,
} from './records.ts'

export { roomsErrorOf as manageApiError } from '#core/records/room.ts'

export type ReportFilter = 'all' | 'new' | 'reviewing' | 'resolved' | 'dismissed'
/**
 * Only a resolved report can carry a summary; the union makes adding one to a dismissal a type
 * error.
 */
type ReportDecision = { state: 'resolved'; actionSummary?: string } | { state: 'dismissed' }

const { get, post, put, patch, remove } = requestsBelow(ROOMS_BASE)

/**
 * Gives segments and not a joined string: `at('r1', 'members', 'u1', 'warn')` is `['r1', 'manage',
 * 'members', 'u1', 'warn']`.
 */
const at = (roomId: string, ...rest: string[]) => [roomId, 'manage', ...rest]

/** What a room's staff do. Any write may be refused with "REQUIRES_HIGHER_REVIEW". */
export const roomManageApi = {
  /** Refuses with "NOT_ROOM_STAFF". */
  overview: async (roomId: string) => manageOverviewOf(await get(at(roomId))),
  async members(
    roomId: string,
    { search, cursor }: { search?: string; cursor?: string } = {},
    signal?: AbortSignal,
  ) {
    // An empty search is sent as null, just like a missing one, so a cleared search field asks for
    // the whole list. The first page has no cursor.
    const body = await get(at(roomId, 'members'), {
      params: { search: search || null, cursor },
      signal,
    })
    // A missing or empty cursor becomes null, which the infinite query behind the member list
    // takes as the end of the pages.
    return {
      members: listIn(body, 'members', manageMemberOf),
      nextCursor: nonEmptyTextOrNull(fieldsOf(body).nextCursor),
    }
  },

  warn: (roomId: string, uid: string, body: { reasonId: string; note?: string }) =>
    post(at(roomId, 'members', uid, 'warn'), body),
  restrict: (roomId: string, uid: string, body: { minutes: number; reasonId: string }) =>
    post(at(roomId, 'members', uid, 'restrict'), body),
  // Shares its address with `restrict`, and only the verb differs. A ban works otherwise: `unban`
  // posts to an address of its own.
  liftRestriction: (roomId: string, uid: string) => remove(at(roomId, 'members', uid, 'restrict')),
  remove: (roomId: string, uid: string, body?: object) =>
    post(at(roomId, 'members', uid, 'remove'), body),
  ban: (roomId: string, uid: string, body: { reasonId: string }) =>
    post(at(roomId, 'members', uid, 'ban'), body),
  unban: (roomId: string, uid: string) => post(at(roomId, 'members', uid, 'unban')),
  restricted: async (roomId: string) =>
    listIn(await get(at(roomId, 'restricted')), 'restricted', restrictedMemberOf),
  banned: async (roomId: string) =>
    listIn(await get(at(roomId, 'banned')), 'banned', bannedMemberOf),

  // Giving a role names the member in the body, while taking it away names them in the path. This
  // holds for both roles.
  addCohost: (roomId: string, uid: string) => post(at(roomId, 'roles', 'cohost'), { uid }),
  removeCohost: (roomId: string, uid: string) => remove(at(roomId, 'roles', 'cohost', uid)),
  addModerator: (roomId: string, uid: string) => post(at(roomId, 'roles', 'moderator'), { uid }),
  removeModerator: (roomId: string, uid: string) => remove(at(roomId, 'roles', 'moderator', uid)),

  controls: async (roomId: string) => roomControlsOf(await get(at(roomId, 'controls'))),
  // A caller sends just the control that changes, and needn't know the current value of the other.
  setControls: (roomId: string, change: { slowModeSeconds: number } | { readOnly: boolean }) =>
    put(at(roomId, 'controls'), change),
  pins: async (roomId: string) => listIn(await get(at(roomId, 'pins')), 'pins', managePinOf),
  unpin: (roomId: string, messageId: string) => remove(at(roomId, 'pins', messageId)),

  // The filter goes out as it is, so `all` is a value that the service receives and not a missing
  // parameter.
  reports: async (roomId: string, state: ReportFilter) =>
    listIn(await get(at(roomId, 'reports'), { params: { state } }), 'reports', roomReportOf),
  updateReport: (roomId: string, reportId: string, decision: ReportDecision) =>
    patch(at(roomId, 'reports', reportId), decision),
  removeMessage: (roomId: string, messageId: string, body: { reasonId: string }) =>
    post(at(roomId, 'messages', messageId, 'remove'), body),
  // `ownDeed` in deeds.ts reads this list to find out whether a write has arrived, so it matters
  // beyond the history view.
  audit: async (roomId: string, options?: HttpOptions) =>
    listIn(await get(at(roomId, 'audit'), options), 'entries', auditEntryOf),
}
