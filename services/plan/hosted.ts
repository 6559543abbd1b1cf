import { MINUTE_MS } from '../centres/calendar.ts'
import { createCentreStore } from '../centres/store.ts'
import type { Ground } from '../ground/ground.ts'
import type { StaffStep } from '../ground/staff.ts'
import { createHostedSession, hostOfSession } from '../rooms/hosted.ts'
import { createSteps, type Session } from './steps.ts'

/** Online sessions that take place in a hidden room of our own. */
export function createHosting(ground: Ground) {
  const { connections } = createCentreStore(ground)
  const { sessions } = createSteps(ground)

  /** The session's event, to which whoever is connected to its patient is let in. */
  function open(id: string) {
    const { hosted, title, practitionerUid, patientRef, startsAt, endsAt } = sessions.get(id)
    if (!practitionerUid) throw new Error(`Nobody holds the session ${id}`)
    const place =
      hosted ??
      createHostedSession(ground, {
        title,
        hostUid: practitionerUid,
        guestUids: [],
        startAt: startsAt,
        durationMinutes: Math.round((endsAt - startsAt) / MINUTE_MS),
        mediaKind: 'video',
      })
    sessions.change(id, { hosted: place })
    const host = hostOfSession(ground, place.eventId)
    const families = connections.where((one) => one.patientRef === patientRef && !one.endedAt)
    for (const { uid } of families) host.admit(uid)
    return { place, host }
  }

  const hostOf = ({ hosted }: Session) => hosted && hostOfSession(ground, hosted.eventId)
  const handsIn = (session: Session) => hostOf(session)?.roster().raisedHands ?? []

  const scripted = (fits: (session: Session) => boolean) => () =>
    sessions.where((one) => one.isScripted && fits(one)).map(({ id }) => id)

  /** The practitioner of a scripted session: its event is there as soon as the family has come. */
  const script: StaffStep[] = [
    {
      waiting: scripted((one) => hostOf(one)?.status() === 'scheduled'),
      finish(id) {
        open(id).host.start()
        sessions.change(id, { state: 'in_progress' })
      },
    },
    {
      waiting: scripted((one) => handsIn(one).length > 0),
      finish(id) {
        for (const { userId } of handsIn(sessions.get(id))) open(id).host.invite(userId)
      },
    },
  ]

  return {
    open,
    script,

    /** Ends the event, and forgets it: whoever joins later finds a new one. */
    close(id: string): void {
      const host = hostOf(sessions.get(id))
      if (host?.status() === 'live') host.end()
      sessions.change(id, { hosted: undefined })
    },
  }
}
