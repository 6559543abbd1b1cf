import { answerWithin, type Clock, systemClock } from './clock.ts'

const WAKING_MS = 1000
/** -100 dB. Nobody hears it, and to the browser the page is sounding. */
const UNHEARD = 0.00001

/** Somebody touches the page, as browsers count it: at `pointerdown`, a finger does not yet. */
const TOUCHES = ['click', 'touchend', 'keydown'] as const

/** Runs it within the handler of every touch, where a sound may begin in any browser. Returns how to end that. */
export function onTouch(run: () => void): () => void {
  for (const touch of TOUCHES) addEventListener(touch, run, true)
  return () => {
    for (const touch of TOUCHES) removeEventListener(touch, run, true)
  }
}

/**
 * The sounds that the page makes itself, in its one `AudioContext`. `openAudio` may fail, where the platform has
 * no sound. Where sound is `guarded`, one touch does not open the page to it for good: only what has sounded
 * once may do so again unasked, and a stream may begin only while something else is sounding.
 */
export function createPageSound(clock: Clock, openAudio: () => AudioContext, guarded: boolean) {
  let audio: AudioContext | undefined
  let hasRun = false
  let uses = 0

  function letGo(): void {
    // Even while it is silent, the sound would cost the phone a part of every frame.
    if (--uses === 0) audio?.suspend().catch(() => undefined)
  }

  /** Begins at once where the page is sounding, else within a second or not at all. `begin` returns its last tone. */
  async function play(begin: (audio: AudioContext) => OscillatorNode | undefined): Promise<void> {
    uses++
    let last: OscillatorNode | undefined
    try {
      audio ??= openAudio()
      // Also while it runs, as it may be falling asleep. A browser that refuses never answers.
      const woken = audio.resume()
      if (audio.state !== 'running') await answerWithin(clock, WAKING_MS, woken)
      hasRun = audio.state === 'running'
      if (hasRun) last = begin(audio)
    } catch {
      // Whatever sounds is shown as well.
    }
    if (last) last.onended = letGo
    else letGo()
  }

  return {
    play,

    /** To be called from the page's first touch on. */
    touched(): void {
      if (guarded && audio?.state !== 'running' && (uses > 0 || !hasRun)) void play(() => undefined)
    },

    /** Lets streams begin to sound without a touch, until the returned function is called. */
    keepOpen(): () => void {
      if (!guarded) return () => {}
      uses++
      let tone: OscillatorNode | undefined
      try {
        audio ??= openAudio()
        audio.resume().catch(() => undefined)
        const volume = audio.createGain()
        volume.gain.value = UNHEARD
        tone = audio.createOscillator()
        tone.connect(volume).connect(audio.destination)
        tone.start()
      } catch {
        // Where there is no sound, nobody waits for it.
      }
      return () => {
        tone?.stop()
        letGo()
      }
    },
  }
}

export type PageSound = ReturnType<typeof createPageSound>

/** Safari's engine, which alone guards sound. Elsewhere the first `AudioContext` would hold up a tap for nothing. */
const isGuarded = globalThis.navigator?.vendor === 'Apple Computer, Inc.'

export const pageSound = createPageSound(systemClock, () => new AudioContext(), isGuarded)
