import { useEffect, useState, useSyncExternalStore } from 'react'
import { currentLanguage, textsIn } from '#core/language/language.ts'
import { systemClock } from '#core/page/clock.ts'
import { toast } from '#ui/toast.ts'
import { pageMicrophone } from './microphone.ts'
import { createVoiceRecorder, type VoiceNotice } from './voice-recorder.ts'

function tell(notice: VoiceNotice): void {
  const text = textsIn(currentLanguage(), 'chat')(`composer.${notice}`)
  if (notice === 'toastVoiceLimit') toast(text)
  else toast.error(text)
}

/** The composer's recorder; it leaves the microphone alone once the composer has gone. */
export function useVoiceRecorder() {
  const [recorder] = useState(() =>
    createVoiceRecorder({ microphone: pageMicrophone, clock: systemClock, tell }),
  )
  useEffect(() => recorder.cancel, [recorder])
  return { recorder, ...useSyncExternalStore(recorder.subscribe, recorder.state) }
}
