import { useEffect, useState, useSyncExternalStore } from 'react'
import { currentLanguage, textsIn } from '#core/language/language.ts'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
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
    // Behind the lock nobody could end a recording.
    const stopWatching = useAppLockStore.subscribe(({ locked }) => locked && recorder.finish())
    return () => {
      stopWatching()
      recorder.finish()
    }
  }, [recorder])
  return { recorder, ...useSyncExternalStore(recorder.subscribe, recorder.state) }
}
