/*
 * Keeps the reports made about people in a room, and lets the room's team list and close them.
 * They arrive by two ways: `file` writes one directly, while those made through the chat are
 * copied from its `reports` table whenever `of` reads a room. `openIn`, `listFor` and `decide` all
 * read through `of`, so they see both kinds.
 */
import { instant } from '../chat/wire.ts'
import { oneOf } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { needsHigherRank, outranks, type Role, type RoomStore, refuse } from './store.ts'

export const reportsSchema = `
  CREATE TABLE roomReports (
    reportId TEXT PRIMARY KEY, roomId TEXT, reportedUid TEXT, reporterUid TEXT, kind TEXT,
    reasonId TEXT, note TEXT, createdAt INTEGER, state TEXT, actionSummary TEXT
  ) STRICT;
`

export const reasonId = oneOf(
  'harassment',
  'spam',
  'inappropriate',
  'privacy',
  'unsafe_advice',
  'other',
)
export type Reason = ReturnType<typeof reasonId>

export type ReportState = 'new' | 'reviewing' | 'resolved' | 'dismissed'

interface Report {
  reportId: string
  roomId: string
  reportedUid: string
  reporterUid: string
  kind: 'message' | 'member' | 'user'
  reasonId: string
  note?: string | null
  createdAt: number
  state: ReportState
  actionSummary: string | null
}

type NewReport = Pick<Report, 'roomId' | 'reportedUid' | 'reporterUid' | 'reasonId'> &
  Partial<Report>

const isOpen = ({ state }: Report) => state === 'new' || state === 'reviewing'

/** What members tell a room's team about each other. */
export function createReports({ db, clock, random }: Ground, rooms: RoomStore) {
  /** The newest first. Those that were filed in the room's chat, as in any other, belong to them. */
  function of(roomId: string): Report[] {
    // The id made from the chat row's `rowid` stays the same, so OR IGNORE skips what was copied
    // before, and a decision saved on the copy is not reset to 'new'. The SELECT fills the columns
    // by position and must keep the order of `reportsSchema`.
    db.run(
      `INSERT OR IGNORE INTO roomReports
       SELECT 'chat-' || rowid, conversationId, reportedUid, uid, 'user', reason, text, createdAt,
         'new', NULL
       FROM reports WHERE conversationId = ?`,
      roomId,
    )
    return db.all<Report>(
      'SELECT * FROM roomReports WHERE roomId = ? ORDER BY createdAt DESC, reportId',
      roomId,
    )
  }

  // What counts is rank over the reported person, not over the reporter: a moderator cannot decide
  // a report about a co-host.
  const mayDecide = (role: Role, { roomId, reportedUid }: Report) =>
    outranks(role, rooms.standingOf(roomId, reportedUid).role)

  return {
    openIn: (roomId: string) => of(roomId).filter(isOpen),

    file(given: NewReport): string {
      const report = { reportId: random.id(), kind: 'member', createdAt: clock.now(), state: 'new' }
      // `given` comes last and so overrides the defaults; the seed uses this to file an old report
      // as already resolved.
      db.put('roomReports', { ...report, ...given })
      return report.reportId
    },

    listFor: (roomId: string, role: Role, state: ReportState | 'all') =>
      of(roomId)
        .filter((report) => state === 'all' || report.state === state)
        .map((report) => ({
          ...report,
          reportedName: rooms.nameOf(report.reportedUid),
          reporterName: rooms.nameOf(report.reporterUid),
          createdAt: instant(report.createdAt),
          canAct: mayDecide(role, report),
        })),

    decide(
      { roomId, uid, role }: { roomId: string; uid: string; role: Role },
      reportId: string,
      state: 'resolved' | 'dismissed',
      actionSummary?: string,
    ): void {
      // Searching this room's reports alone makes an id from another room a 404. Rank is checked
      // before state, so a caller without it is not told whether the report is closed.
      const report = of(roomId).find((each) => each.reportId === reportId)
      if (!report) throw refuse(404, 'REPORT_NOT_FOUND', 'There is no such report')
      if (!mayDecide(role, report)) throw needsHigherRank()
      if (!isOpen(report)) throw refuse(409, 'REPORT_CLOSED', 'This report is closed already')
      db.put('roomReports', { ...report, state, actionSummary })
      const action = state === 'resolved' ? 'room.report.resolve' : 'room.report.dismiss'
      rooms.audit(roomId, uid, action, { targetUid: report.reportedUid, reasonId: report.reasonId })
    },
  }
}

export type Reports = ReturnType<typeof createReports>
