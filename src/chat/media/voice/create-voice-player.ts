import type WaveSurfer from 'wavesurfer.js'
import type { WaveSurferOptions } from 'wavesurfer.js'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { knownPeaks, rememberPeaks, voiceFile } from './voice-peaks.ts'

/** The part of the library that is used here. */
export type Waveform = Pick<
  WaveSurfer,
  'on' | 'play' | 'pause' | 'seekTo' | 'setPlaybackRate' | 'exportPeaks' | 'destroy'
>
export interface WaveformLibrary {
  create(options: WaveSurferOptions): Waveform
}

export interface VoiceState {
  isLoading: boolean
  isPlaying: boolean
  /** Playing was asked for and has not begun yet. */
  isStarting: boolean
  hasFailed: boolean
  /** In seconds, and no finer than anybody can see. */
  position: number
  /** What the sound itself says, in seconds; 0 until that is known. */
  length: number
  rate: number
}

const START: VoiceState = {
  isLoading: true,
  isPlaying: false,
  isStarting: false,
  hasFailed: false,
  position: 0,
  length: 0,
  rate: 1,
}

const MOST_PEAKS = 1000
const POSITION_STEPS = 4

/** Only one voice note plays at a time, wherever it is shown. */
let currentVoicePlayer: Waveform | null = null

useAppLockStore.subscribe(({ locked }) => {
  if (locked) currentVoicePlayer?.pause()
})

/** Notes that began by themselves: one that is scrolled out of sight and back must not do so again. */
const startedThemselves = new Set<string>()
onSignOut('stores', () => startedThemselves.clear())

const isAbort = ({ name, message }: Error) => name === 'AbortError' || message.includes('aborted')

/** Plays one voice note. It draws itself into a box, for as long as that is on the page. */
export function createVoicePlayer(loadLibrary: () => Promise<WaveformLibrary>) {
  let state = START
  const listeners = new Set<() => void>()
  let newestAddress = ''
  let waveform: Waveform | null = null

  function change(changes: Partial<VoiceState>): void {
    const names = Object.keys(changes) as (keyof VoiceState)[]
    if (names.every((name) => state[name] === changes[name])) return
    state = { ...state, ...changes }
    for (const listener of listeners) listener()
  }

  function moveTo(position: number): void {
    change({ position: Math.floor(position * POSITION_STEPS) / POSITION_STEPS })
  }

  function start(): void {
    change({ isStarting: true })
    void waveform?.play().catch((refusal: Error) => {
      // The browser wants a press first. Anything else ends with "play" or "error".
      if (refusal.name === 'NotAllowedError') change({ isStarting: false })
    })
  }

  function drop(): void {
    if (currentVoicePlayer === waveform) currentVoicePlayer = null
    waveform?.destroy()
    waveform = null
  }

  function listenTo(made: Waveform, address: string, fail: (error: Error) => void): void {
    const release = () => {
      if (currentVoicePlayer === made) currentVoicePlayer = null
    }
    const on: Waveform['on'] = (event, listener) =>
      made.on(event, (...details) => {
        // A waveform that was taken down still tells of events.
        if (made === waveform) listener(...details)
      })

    on('decode', (length) => {
      change({ isLoading: false, length })
      if (knownPeaks(address)) return
      try {
        rememberPeaks(address, {
          peaks: made.exportPeaks({ maxLength: MOST_PEAKS }),
          duration: length,
        })
      } catch {
        // Without its peaks the note is only drawn a little later the next time.
      }
    })
    on('ready', (length) => {
      change({ isLoading: false })
      made.setPlaybackRate(state.rate, true)
      if (state.position > 0 && length > 0) made.seekTo(Math.min(1, state.position / length))
      if (!state.isStarting) return
      change({ isStarting: false })
      made.play().catch(() => {})
    })
    on('play', () => {
      change({ isPlaying: true, isStarting: false })
      if (currentVoicePlayer !== made) currentVoicePlayer?.pause()
      currentVoicePlayer = made
      // A new message plays by itself, and one that was asked for may take its time to load.
      if (useAppLockStore.getState().locked) made.pause()
    })
    on('pause', () => {
      change({ isPlaying: false })
      release()
    })
    on('timeupdate', moveTo)
    on('finish', () => {
      release()
      made.seekTo(0)
      change({ isPlaying: false, position: 0 })
    })
    on('error', (error) => {
      if (!isAbort(error)) fail(error)
    })
  }

  async function build(look: WaveSurferOptions, isWanted: () => boolean): Promise<void> {
    const address = newestAddress
    const fail = (error: Error) => {
      if (!isWanted() || isAbort(error)) return
      drop()
      if (address !== newestAddress) {
        // Only the signed address has ended: the note goes on where it was.
        change({ isPlaying: false, isStarting: state.isPlaying || state.isStarting })
        void build(look, isWanted)
        return
      }
      console.error('Voice note failed:', error)
      change({ hasFailed: true, isLoading: false, isPlaying: false, isStarting: false })
    }

    try {
      change({ isLoading: true })
      const library = await loadLibrary()
      if (!isWanted()) return
      const known = knownPeaks(address)
      waveform = library.create({ ...look, ...known, url: address })
      listenTo(waveform, address, fail)
      if (known) change({ isLoading: false, length: known.duration })
    } catch (error) {
      fail(error as Error)
    }
  }

  return {
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },
    state: () => state,

    /** Takes a newer address of the same file, for when the one in use has ended. */
    setAddress(address: string): void {
      if (address === newestAddress) return
      newestAddress = address
      change({ hasFailed: false })
    },

    /** Draws the note, and lets it play, until the returned function is called. */
    show(look: WaveSurferOptions): () => void {
      let isShown = true
      void build(look, () => isShown)
      return () => {
        isShown = false
        drop()
        change({ isPlaying: false, isStarting: false, position: 0 })
      }
    },

    start,
    startItself(): void {
      const file = voiceFile(newestAddress)
      if (startedThemselves.has(file)) return
      startedThemselves.add(file)
      start()
    },
    toggle(): void {
      if (state.isPlaying) waveform?.pause()
      else start()
    },
    seekTo(ratio: number): void {
      waveform?.seekTo(ratio)
    },
    setRate(rate: number): void {
      change({ rate })
      waveform?.setPlaybackRate(rate, true)
    },
  }
}
