import { useState } from 'react'
import { onSignOut } from '#core/session/on-sign-out.ts'
import type { RoomEvent } from '../api/event-records.ts'
import { acceptRecordingNotice, isRecordingNoticeAccepted } from '../rules/marks.ts'

/** What somebody has entered, told or not that it is recorded. Unlike that consent it is not stored. */
const entered = new Set<string>()
onSignOut('stores', () => entered.clear())

/** Only a plain "no" of the service counts as one. */
export const mayBeRecorded = ({ recorded }: RoomEvent) => recorded !== false

/**
 * To what somebody has agreed at an event. Who was told that it isn't recorded has not agreed to a
 * recording, and is asked anew once there is one.
 */
export function useRecordingConsent(eventId: string) {
  const [toRecording, setToRecording] = useState(() => isRecordingNoticeAccepted(eventId))
  const [toAttending, setToAttending] = useState(() => entered.has(eventId))
  return {
    isGiven: toRecording || toAttending,
    covers: (event: RoomEvent) => toRecording || (toAttending && !mayBeRecorded(event)),
    give(withRecording: boolean): void {
      entered.add(eventId)
      setToAttending(true)
      if (!withRecording) return
      setToRecording(true)
      acceptRecordingNotice(eventId)
    },
  }
}
