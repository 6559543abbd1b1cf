import type { Clock } from '#core/page/clock.ts'
import type { Microphone } from './microphone.ts'

/**
 * What to record in: the first that the device knows. AAC plays everywhere, while WebM fails on older
 * iPhones, and in Chromium if it comes from Firefox, whose Ogg plays there.
 */
const voiceRecorderFormats = [
  { mimeType: 'audio/mp4;codecs=mp4a.40.2', extension: 'm4a' },
  { mimeType: 'audio/ogg;codecs=opus', extension: 'ogg' },
  { mimeType: 'audio/ogg', extension: 'ogg' },
  { mimeType: 'audio/webm;codecs=opus', extension: 'webm' },
  { mimeType: 'audio/webm', extension: 'webm' },
  { mimeType: 'audio/mp4', extension: 'm4a' },
] as const

export type VoiceFormat = (typeof voiceRecorderFormats)[number]

const PIECE_MS = 200
const SHORTEST_MS = 100
/** A device that ended a recording by itself may never say that it did. */
const LAST_PIECE_WITHIN_MS = 3000

export interface VoiceNote {
  file: File
  durationMs: number
}

export interface VoiceRecorderState {
  /** Whether the person is being told why the browser will ask for the microphone. */
  isExplaining: boolean
  /** When the recording that runs began. */
  startedAt: number | null
}

/** What the person is told, as keys of the composer's texts. */
export type VoiceNotice =
  'toastVoiceNotSupported' | 'toastVoiceLimit' | 'micDenied' | 'micUnavailable' | 'toastMicError'

const DENIED = ['NotAllowedError', 'PermissionDeniedError', 'SecurityError']
const UNAVAILABLE = [
  'NotFoundError',
  'NotReadableError',
  'OverconstrainedError',
  'DevicesNotFoundError',
]

export function microphoneNotice(failure: unknown): VoiceNotice {
  const { name } = Object(failure) as { name?: string }
  if (DENIED.includes(name ?? '')) return 'micDenied'
  return UNAVAILABLE.includes(name ?? '') ? 'micUnavailable' : 'toastMicError'
}

const release = (stream: MediaStream) => {
  for (const track of stream.getTracks()) track.stop()
}

interface RecorderParts {
  microphone: Microphone
  clock: Clock
  tell: (notice: VoiceNotice) => void
  /** Takes what was recorded, until it is sent or dropped. */
  hold: (note: VoiceNote) => void
}

/** Records voice notes, one after the other. */
export function createVoiceRecorder({ microphone, clock, tell, hold }: RecorderParts) {
  let state: VoiceRecorderState = { isExplaining: false, startedAt: null }
  const listeners = new Set<() => void>()
  /** The newest attempt to start. One that finds another here, or none, gives up. */
  let attempt: object | null = null
  let end: ((isKept: boolean) => void) | null = null

  function change(changes: Partial<VoiceRecorderState>): void {
    state = { ...state, ...changes }
    for (const listener of listeners) listener()
  }

  function record(
    stream: MediaStream,
    format: VoiceFormat,
    others: VoiceFormat[],
    longestMs?: number,
  ): void {
    const recorder = microphone.record(stream, format.mimeType)
    const pieces: Blob[] = []
    const startedAt = clock.now()
    let endedAt: number | null = null
    let isWanted = true
    let isOver = false
    let failure: unknown
    let limit: unknown

    function conclude(): void {
      if (isOver) return
      isOver = true
      end = null
      clock.clearTimeout(limit)
      release(stream)
      const now = clock.now()
      if (isWanted && (failure || pieces.length === 0)) tell(microphoneNotice(failure))
      change({ startedAt: null })
      if (!isWanted || pieces.length === 0) return
      const name = `voice-${now}.${format.extension}`
      const file = new File(pieces, name, { type: format.mimeType })
      const durationMs = Math.max(SHORTEST_MS, (endedAt ?? now) - startedAt)
      hold({ file, durationMs })
    }

    recorder.ondataavailable = ({ data }) => {
      if (data.size > 0) pieces.push(data)
    }
    // This also comes when the device ends the recording: unplugged, or taken by a phone call.
    recorder.onstop = conclude
    recorder.onerror = (event) => {
      failure = (event as Event & { error?: unknown }).error ?? event
      const [next, ...rest] = others
      // AAC is left to the device's encoder, which may refuse at once what the browser promised.
      if (next && pieces.length === 0 && endedAt === null) {
        try {
          record(stream, next, rest, longestMs)
          isOver = true
          clock.clearTimeout(limit)
          return
        } catch {
          // Then it is the microphone.
        }
      }
      end?.(true)
    }
    // Some phones leave the microphone open during a phone call, and record silence.
    for (const track of stream.getTracks()) track.onmute = () => end?.(true)
    recorder.start(PIECE_MS)

    end = (isKept) => {
      if (endedAt !== null) return
      endedAt = clock.now()
      isWanted = isKept
      if (recorder.state !== 'inactive') recorder.stop()
      release(stream)
      if (isKept) clock.setTimeout(conclude, LAST_PIECE_WITHIN_MS)
      else conclude()
    }
    if (longestMs !== undefined) {
      limit = clock.setTimeout(() => {
        tell('toastVoiceLimit')
        end?.(true)
      }, longestMs)
    }
    change({ startedAt })
  }

  /** Starts a recording. Between the steps the composer may have gone, or the person changed their mind. */
  async function start(longestMs: number | undefined, mayExplain: boolean): Promise<void> {
    if (attempt || end) return
    const [format, ...others] = voiceRecorderFormats.filter(({ mimeType }) =>
      microphone.canRecord(mimeType),
    )
    if (!format) {
      tell('toastVoiceNotSupported')
      return
    }
    const own = {}
    attempt = own
    try {
      const isDue = mayExplain && (await microphone.needsExplaining())
      if (attempt !== own) return
      if (isDue) {
        change({ isExplaining: true })
        return
      }
      const stream = await microphone.open()
      if (attempt !== own) {
        release(stream)
        return
      }
      try {
        record(stream, format, others, longestMs)
      } catch (failure) {
        release(stream)
        throw failure
      }
    } catch (failure) {
      if (attempt === own) tell(microphoneNotice(failure))
    } finally {
      if (attempt === own) attempt = null
    }
  }

  return {
    state: () => state,
    subscribe(listener: () => void): () => void {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },

    /** Explains the microphone first, to somebody whom the browser has never asked. */
    start: (longestMs?: number) => start(longestMs, true),
    acceptExplanation(longestMs?: number): Promise<void> {
      microphone.rememberExplained()
      change({ isExplaining: false })
      return start(longestMs, false)
    },
    declineExplanation: () => change({ isExplaining: false }),

    /** Ends the recording and keeps it. */
    finish(): void {
      attempt = null
      end?.(true)
    },
    /** Ends the recording and keeps nothing of it. */
    cancel(): void {
      attempt = null
      end?.(false)
    },
  }
}
