import { useState } from 'react'
import { onSignOut } from '#core/session/on-sign-out.ts'
import type { RoomEvent } from '../api/event-records.ts'
import { acceptRecordingNotice, isRecordingNoticeAccepted } from '../rules/marks.ts'

/** The events whose notice was confirmed since the page was loaded: that alone allows no recording. */
const confirmed = new Set<string>()
onSignOut('stores', () => confirmed.clear())

/** Whether an event may be recorded: only a plain "no" of the service rules it out. */
export const mayBeRecorded = ({ recorded }: RoomEvent) => recorded !== false

/**
 * What somebody has agreed to at an event. Who was told that it isn't recorded has not agreed to a recording,
 * and is asked anew once there is one.
 */
export function useRecordingConsent(eventId: string) {
  const [toRecording, setToRecording] = useState(() => isRecordingNoticeAccepted(eventId))
  const [toAttending, setToAttending] = useState(() => confirmed.has(eventId))
  return {
    isGiven: toRecording || toAttending,
    covers: (event: RoomEvent) => toRecording || (toAttending && !mayBeRecorded(event)),
    give(withRecording: boolean): void {
      confirmed.add(eventId)
      setToAttending(true)
      if (!withRecording) return
      setToRecording(true)
      acceptRecordingNotice(eventId)
    },
  }
}
