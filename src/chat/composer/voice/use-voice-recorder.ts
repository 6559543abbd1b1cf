import { useEffect, useState, useSyncExternalStore } from 'react'
import { listenToShell } from '#core/config/listen-to-shell.ts'
import { currentLanguage, textsIn } from '#core/language/language.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { isInSight, onSightChange } from '#core/lock/in-sight.ts'
import { systemClock } from '#core/page/clock.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { toast } from '#ui/toast.ts'
import { changeUnsent } from '../unsent-messages.ts'
import { pageMicrophone } from './microphone.ts'
import { createVoiceRecorder, type VoiceNotice } from './voice-recorder.ts'

function tell(notice: VoiceNotice): void {
  const text = textsIn(currentLanguage(), 'chat')(`composer.${notice}`)
  if (notice === 'toastVoiceLimit') toast(text)
  else toast.error(text)
}

/** The composer's recorder; it leaves the microphone alone once the composer has gone. */
export function useVoiceRecorder(conversationId: string) {
  const [recorder] = useState(() => {
    const isSamePerson = samePersonCheck()
    return createVoiceRecorder({
      microphone: pageMicrophone,
      clock: systemClock,
      tell,
      // The last of the sound comes a moment after the end: by then somebody else may have signed in.
      hold: (voice) => {
        if (isSamePerson()) changeUnsent(conversationId, { voice })
      },
    })
  })
  useEffect(() => {
    // Out of sight nobody knows that it goes on, and behind the lock nobody could end it.
    const stopWatching = onSightChange(() => isInSight() || recorder.finish())
    // The app also pauses to ask for the microphone: that must not end what has not begun.
    const stopListening = listenToShell((shell) =>
      shell.addListener('pause', () => recorder.state().startedAt !== null && recorder.finish()),
    )
    // A key answers a ring without a press beside the recording, which would go on unseen under the call.
    const stopFollowing = useCallStore.subscribe(
      ({ activeSession: now }, { activeSession: was }) => {
        if (now && now.call.callId !== was?.call.callId) recorder.finish()
      },
    )
    return () => {
      stopWatching()
      stopListening()
      stopFollowing()
      recorder.finish()
    }
  }, [recorder])
  return { recorder, ...useSyncExternalStore(recorder.subscribe, recorder.state) }
}
