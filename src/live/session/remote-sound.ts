import type { Clock } from '#core/page/clock.ts'
import type { ConferenceStore } from '../conference-store.ts'
import { Lifetime } from '../lifetime.ts'

/** A browser refuses to play before the first touch, and the system pauses for another app. */
const RETRY_MS = 1000

export type SoundElement = Pick<HTMLAudioElement, 'srcObject' | 'paused' | 'play' | 'remove'>

interface SoundParts {
  store: ConferenceStore
  clock: Clock
  addSoundElement(): SoundElement
}

/** Plays everybody who is received, whatever is drawn. */
export function playRemoteSound({ store, clock, addSoundElement }: SoundParts, session: Lifetime) {
  const playing = new Map<MediaStreamTrack, Lifetime>()

  function play(track: MediaStreamTrack): Lifetime {
    const life = new Lifetime(session)
    const element = addSoundElement()
    element.srcObject = new MediaStream([track])
    const keepPlaying = () => {
      if (element.paused) element.play().catch(() => {})
      life.after(clock, RETRY_MS, keepPlaying)
    }
    keepPlaying()
    life.onEnd(() => {
      playing.delete(track)
      element.srcObject = null
      element.remove()
    })
    return life
  }

  const unsubscribe = store.subscribe(({ remoteStreams }, before) => {
    if (remoteStreams === before.remoteStreams || session.isOver) return
    const tracks = [...remoteStreams.values()].flatMap((stream) => stream.getAudioTracks())
    for (const [track, life] of [...playing]) if (!tracks.includes(track)) life.end()
    for (const track of tracks) if (!playing.has(track)) playing.set(track, play(track))
  })
  session.onEnd(unsubscribe)
}

let container: HTMLElement | null = null

/** Holds every element that plays a session's sound: what a choice of loudspeaker applies to. */
export function soundContainer(): HTMLElement {
  container ??= document.body.appendChild(
    Object.assign(document.createElement('div'), { hidden: true }),
  )
  return container
}
