/*
 * Plays a chime of two overlapping tones, unless the stored setting is "false" or the last chime
 * began less than 1.5 seconds ago. The time of the last chime lives in the closure of
 * `createChime`, so each chime made has its own pause. The page's sound calls `playNotes` with an
 * audio context and gets the last tone back.
 */
import { type Clock, systemClock } from '#core/page/clock.ts'
import { type PageSound, pageSound } from '#core/page/sound.ts'
import { deviceStorage, type StoredValues } from '#core/page/storage.ts'

const STORAGE_KEY = 'quorel.chatSoundsEnabled'
const PAUSE_MS = 1500

/** Two short notes, one after the other. Times are in seconds, as the platform counts them. */
const NOTES = [
  { pitch: 660, start: 0, length: 0.12, volume: 0.05 },
  { pitch: 880, start: 0.09, length: 0.16, volume: 0.04 },
]
const ATTACK = 0.02
const RELEASE = 0.05
/** A volume cannot fall to nothing exponentially. */
const SILENCE = 0.0001

/** Returns the last of them. */
function playNotes(context: AudioContext): OscillatorNode | undefined {
  let last: OscillatorNode | undefined
  for (const { pitch, start, length, volume } of NOTES) {
    const from = context.currentTime + start
    const tone = context.createOscillator()
    const gain = context.createGain()
    tone.type = 'sine'
    tone.frequency.value = pitch
    // Fixes the point from which the linear ramp rises.
    gain.gain.setValueAtTime(0, from)
    gain.gain.linearRampToValueAtTime(volume, from + ATTACK)
    gain.gain.exponentialRampToValueAtTime(SILENCE, from + length)
    tone.connect(gain)
    gain.connect(context.destination)
    tone.start(from)
    // The second note fades out at 0.09 + 0.16 = 0.25 s and stops at 0.30, after the first at
    // 0.17, so the last in `NOTES` also ends last.
    tone.stop(from + length + RELEASE)
    last = tone
  }
  return last
}

export function createChime(clock: Clock, storage: StoredValues, sound: Pick<PageSound, 'play'>) {
  // Lets the very first call through, whatever the clock says.
  let playedAt = Number.NEGATIVE_INFINITY

  return function playChatChime(): void {
    const now = clock.now()
    if (storage.read(STORAGE_KEY) === 'false' || now - playedAt < PAUSE_MS) return
    // Set only when a chime is played, so refused calls do not prolong the pause.
    playedAt = now
    void sound.play(playNotes)
  }
}

export const playChatChime = createChime(systemClock, deviceStorage, pageSound)
