import { useEffect, useState } from 'react'
import { systemClock } from '#core/page/clock.ts'
import { createConferenceStore } from '#live/conference-store.ts'
import { Lifetime } from '#live/lifetime.ts'
import { pageSoundParts } from '#live/session/page-sound.ts'
import { playRemoteSound } from '#live/session/remote-sound.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { KitBlock } from './KitBlock.tsx'
import { useKitTexts } from './kit-texts.ts'

/** By then a touch no longer lets a page sound. */
const SILENCE_MS = 10_000

/** As in a session, but without a network: somebody begins to speak long after the press. */
function listen(): Lifetime {
  const session = new Lifetime()
  const store = createConferenceStore()
  playRemoteSound({ ...pageSoundParts, store }, session)

  // It leads to no loudspeaker: whatever sounds here would allow the session's sound as well.
  const context = new AudioContext()
  const speaker = context.createMediaStreamDestination()
  const voice = context.createOscillator()
  const volume = context.createGain()
  volume.gain.value = 0.1
  voice.connect(volume).connect(speaker)
  voice.start()
  void context.resume()
  session.onEnd(() => void context.close())
  session.after(systemClock, SILENCE_MS, () =>
    store.getState().setRemoteStreams(new Map([['speaker', speaker.stream]])),
  )
  return session
}

export function SoundSection() {
  const text = useKitTexts()
  const [session, setSession] = useState<Lifetime | null>(null)
  useEffect(() => () => session?.end(), [session])
  return (
    <KitBlock title="playRemoteSound">
      <AppButton onClick={() => setSession(session ? null : listen())}>
        {session ? text.leave : text.listen}
      </AppButton>
    </KitBlock>
  )
}
