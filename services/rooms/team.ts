/*
 * Gives a member of a room's team what they can read and do there. `createTeam` takes the stores
 * once; the `staffOf` it returns is called for one room and one person, refuses outsiders, and
 * hands out methods that share that person's role. Actions on people first demand enough rank,
 * then write the standing, then where needed put the person back in the audience of the room's
 * events, and end with a line in the audit. A refusal throws before anything is written.
 */
import { createChatWire, instant } from '../chat/wire.ts'
import type { Ground } from '../ground/ground.ts'
import type { Appeals } from './appeals.ts'
import { type EventStore, IN_THE_AUDIENCE } from './events.ts'
import { membersOf, warningsOf } from './membership.ts'
import type { Pins } from './pins.ts'
import type { Reason, ReportState, Reports } from './reports.ts'
import {
  type AuditEntry,
  leads,
  needsHigherRank,
  outranks,
  type RoomStore,
  refuse,
  type Standing,
} from './store.ts'

/** The text by which a client tells what staff have removed from what its writer has deleted. */
const REMOVED = '[[moderation:removed]]'

/**
 * Members on one page of the list.
 */
const PAGE = 30

/** What a room's team reads and does, each as far as their rank goes. */
export function createTeam(
  ground: Ground,
  rooms: RoomStore,
  events: EventStore,
  reports: Reports,
  pins: Pins,
  appeals: Appeals,
) {
  const { db, clock } = ground
  const wire = createChatWire(ground, rooms.chat)

  /** Refuses whoever is not in the room's team. */
  return function staffOf(roomId: string, uid: string) {
    // Read once and kept for as long as the returned object lives, so a later change of the
    // caller's role is not noticed. Make a new one for each call.
    const { room, role } = rooms.visit(roomId, uid)
    if (!role) throw refuse(403, 'NOT_ROOM_STAFF', 'You are not in the team of this room')

    const audit = (action: string, targetUid?: string, reasonId?: string, note?: string) =>
      rooms.audit(roomId, uid, `room.${action}`, { targetUid, reasonId, note })

    // `condition` is pasted into the SQL as it stands, so it must be fixed text from the code and
    // never input. It comes last in the statement and may therefore carry an ORDER BY.
    const standings = (condition: string) =>
      db
        .all<Standing>(`SELECT * FROM roomStandings WHERE roomId = ? AND ${condition}`, roomId)
        .map((each) => ({ each, userId: each.uid, displayName: rooms.nameOf(each.uid) }))

    function demandLead(): void {
      if (!leads(role)) throw needsHigherRank()
    }

    // Does not ask for membership, because a standing outlasts leaving. A cohost (2) has power
    // over a moderator (1) but not over another cohost; anyone in the team outranks a person
    // without a role (0).
    function demandPowerOver(target: string): Standing {
      const standing = rooms.standingOf(roomId, target)
      if (!outranks(role, standing.role)) throw needsHigherRank()
      return standing
    }

    function demandMemberBelow(target: string): void {
      demandPowerOver(target)
      if (!rooms.isMember(roomId, target))
        throw refuse(404, 'NOT_ROOM_MEMBER', 'They are no member')
    }

    return {
      overview: () => ({
        myRole: role,
        counts: { openReports: reports.openIn(roomId).length, pins: pins.of(roomId).length },
      }),

      members(search?: string, from = 0) {
        const all = membersOf(rooms, roomId, search)
        const open = reports.openIn(roomId)
        return {
          members: all.slice(from, from + PAGE).map((member) => {
            // `pauseOf` gives null for a pause that has run out, so only one that still holds is
            // shown as a restriction.
            const until = instant(rooms.pauseOf(member))
            return {
              userId: member.uid,
              displayName: member.displayName,
              role: member.role ?? undefined,
              joinedAt: instant(member.joinedAt),
              warningCount: warningsOf(ground, roomId, member.uid).length,
              openReportCount: open.filter(({ reportedUid }) => reportedUid === member.uid).length,
              restriction: until ? { until } : undefined,
            }
          }),
          nextCursor: from + PAGE < all.length ? String(from + PAGE) : null,
        }
      },

      // The column keeps its value after a pause has run out, so the query finds old ones too and
      // the filter drops them.
      restricted: () =>
        standings('pausedUntil IS NOT NULL')
          .filter(({ each }) => rooms.pauseOf(each) && rooms.isMember(roomId, each.uid))
          .map(({ each, ...named }) => ({
            ...named,
            until: instant(each.pausedUntil),
            reasonId: each.pauseReason,
          })),

      banned() {
        // Moderators may see who is paused, but not who is banned.
        demandLead()
        return standings('bannedAt IS NOT NULL ORDER BY bannedAt DESC').map(
          ({ each, ...named }) => ({
            ...named,
            at: instant(each.bannedAt),
            byUid: each.bannedBy,
            byName: rooms.nameOf(each.bannedBy),
            reasonId: each.banReason,
          }),
        )
      },

      controls: () => ({ slowModeSeconds: room.slowModeSeconds, readOnly: room.readOnly === 1 }),
      pins: () => pins.of(roomId),
      reports: (state: ReportState | 'all' = 'all') => reports.listFor(roomId, role, state),

      /** A warning's note is for the one who was warned. */
      history: () =>
        db
          .all<AuditEntry>(
            'SELECT * FROM roomAudit WHERE roomId = ? ORDER BY at DESC, rowid DESC LIMIT 200',
            roomId,
          )
          .map(({ at, action, byUid, byRole, targetUid, reasonId }) => ({
            at: instant(at),
            action,
            byUid,
            byName: rooms.nameOf(byUid),
            byRole,
            targetUid: targetUid ?? undefined,
            targetName: rooms.nameOf(targetUid),
            reasonId: reasonId ?? undefined,
          })),

      warn(target: string, reasonId: Reason, note?: string): void {
        demandMemberBelow(target)
        // A warning changes no standing: this line in the audit is all there is of it.
        audit('member.warn', target, reasonId, note)
      },

      pause(target: string, minutes: number, reasonId: Reason): void {
        demandMemberBelow(target)
        // Counted from now, so a new pause replaces a running one, even with an earlier end. 60
        // minutes make 3 600 000 ms.
        const pausedUntil = clock.now() + minutes * 60_000
        rooms.changeStanding(roomId, target, { pausedUntil, pauseReason: reasonId })
        audit('member.restrict', target, reasonId)
      },

      liftPause(target: string): void {
        // Without a pause that holds at this moment nothing is written or audited.
        if (!rooms.pauseOf(demandPowerOver(target))) return
        rooms.changeStanding(roomId, target, { pausedUntil: null, pauseReason: null })
        audit('member.restrict.lift', target)
      },

      remove(target: string): void {
        demandMemberBelow(target)
        // Also takes away their role, which would otherwise keep them on the stage.
        rooms.expel(roomId, target)
        events.reseat(roomId, target, IN_THE_AUDIENCE)
        audit('member.remove', target)
      },

      ban(target: string, reasonId: Reason): void {
        // Must come before the demand for membership: a banned person has been expelled, so
        // banning them again would end in a 404 instead of doing nothing.
        if (demandPowerOver(target).bannedAt !== null) return
        demandMemberBelow(target)
        rooms.changeStanding(roomId, target, {
          bannedAt: clock.now(),
          bannedBy: uid,
          banReason: reasonId,
        })
        // `expel` reads the standing anew and changes only the role, so the ban written above
        // stays.
        rooms.expel(roomId, target)
        events.reseat(roomId, target, IN_THE_AUDIENCE)
        audit('member.ban', target, reasonId)
      },

      unban(target: string): void {
        demandLead()
        if (rooms.standingOf(roomId, target).bannedAt === null) return
        appeals.liftBan(roomId, target)
        audit('member.unban', target)
      },

      appoint(target: string, given: 'cohost' | 'moderator'): void {
        // The caller must outrank both the role they give and the one the target has now. A cohost
        // can thus appoint moderators but no cohosts, since 2 is not above 2.
        if (!outranks(role, given)) throw needsHigherRank()
        demandMemberBelow(target)
        rooms.changeStanding(roomId, target, { role: given })
        // The role brings its own place on the stage, so a raised hand or an open invitation has
        // no more use.
        events.reseat(roomId, target, { handPlace: null, stageInvited: 0 })
        audit('role.assign', target)
      },

      takeRole(target: string, taken: 'cohost' | 'moderator'): void {
        if (!outranks(role, taken)) throw needsHigherRank()
        // The target must hold exactly this role, so the rank check above covers the target as
        // well.
        if (rooms.standingOf(roomId, target).role !== taken) {
          throw refuse(409, 'ROLE_NOT_HELD', 'They do not have this role')
        }
        rooms.changeStanding(roomId, target, { role: null })
        events.reseat(roomId, target, IN_THE_AUDIENCE)
        audit('role.remove', target)
      },

      setSlowMode(slowModeSeconds: number): void {
        demandLead()
        rooms.change(roomId, { slowModeSeconds })
        audit('controls.slowmode')
      },

      setReadOnly(readOnly: boolean): void {
        demandLead()
        // The column is an INTEGER in a STRICT table, so the flag is stored as 0 or 1.
        rooms.change(roomId, { readOnly: Number(readOnly) })
        audit('controls.readonly')
      },

      pin: (messageId: string) => pins.add(roomId, uid, messageId),
      unpin: (messageId: string) => pins.remove(roomId, uid, messageId),

      decideReport: (reportId: string, state: 'resolved' | 'dismissed', summary?: string) =>
        reports.decide({ roomId, uid, role }, reportId, state, summary),

      removeMessage(messageId: string, reasonId: Reason): void {
        const message = rooms.chat.message(messageId)
        // A message that does not exist and one from another conversation get the same answer.
        if (message?.conversationId !== roomId) throw refuse(404, 'NOT_FOUND', 'It is not there')
        demandPowerOver(message.senderId)
        // Keeps a message that its writer has deleted from being marked as removed by staff.
        if (message.deletedAt !== null) return
        // The row stays, with its text replaced and its attachments emptied. Readers are told only
        // after this and the reactions are written.
        rooms.chat.changeMessage(message, {
          body: REMOVED,
          attachments: '[]',
          deletedAt: clock.now(),
        })
        db.run('DELETE FROM reactions WHERE messageId = ?', messageId)
        wire.toReaders(roomId, 'chat:deleted', { messageId, scope: 'everyone' })
        audit('message.remove', message.senderId, reasonId)
      },
    }
  }
}

export type StaffOf = ReturnType<typeof createTeam>
