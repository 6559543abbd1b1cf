import type { Clock } from '#core/page/clock.ts'
import type { ConferenceStore } from '../conference-store.ts'
import { Lifetime } from '../lifetime.ts'

/** A browser refuses to play before the first touch, and the system pauses for another app. */
const RETRY_MS = 1000

export type SoundElement = Pick<HTMLAudioElement, 'srcObject' | 'paused' | 'play' | 'remove'>

/** Each function returns how to end what it began, but for `addSoundElement`. */
export interface SoundParts {
  store: ConferenceStore
  clock: Clock
  addSoundElement(): SoundElement
  /** Lets whoever speaks up later be heard by somebody who has not touched the page for a while. */
  keepSoundOpen(): () => void
  /** Says that a touch brings the sound. */
  askForTouch(): () => void
  onTouch(run: () => void): () => void
}

/** Plays everybody who is received, whatever is drawn. */
export function playRemoteSound(parts: SoundParts, session: Lifetime): void {
  const { store, clock } = parts
  const playing = new Map<MediaStreamTrack, Lifetime>()
  const refused = new Set<SoundElement>()
  let asked: (() => void) | null = null
  session.onEnd(parts.keepSoundOpen())

  function stopAskingFor(element: SoundElement): void {
    refused.delete(element)
    if (refused.size > 0) return
    asked?.()
    asked = null
  }

  function play(track: MediaStreamTrack): Lifetime {
    const life = new Lifetime(session)
    const element = parts.addSoundElement()
    element.srcObject = new MediaStream([track])
    const start = () => {
      if (element.paused) {
        element.play().catch(({ name }: Error) => {
          if (name !== 'NotAllowedError' || !element.paused || life.isOver) return
          refused.add(element)
          asked ??= parts.askForTouch()
        })
      }
      // Not only once it sounds: whoever has touched the page may wait for a silent speaker.
      if (!element.paused) stopAskingFor(element)
    }
    const keepPlaying = () => {
      start()
      life.after(clock, RETRY_MS, keepPlaying)
    }
    keepPlaying()
    life.onEnd(parts.onTouch(start))
    life.onEnd(() => {
      playing.delete(track)
      stopAskingFor(element)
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
