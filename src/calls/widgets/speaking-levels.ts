import { useEffect, useState } from 'react'
import { useLatest } from '#ui/use-latest.ts'
import { rmsOfBytes, SpeakingGate } from './speaking-gate.ts'

const FRAME_SPACING_MS = 55
const SAMPLES = 512
const SMOOTHING = 0.2

interface Analysis {
  context: AudioContext
  /** Analysers run only while they lead to the output; through this, nothing of it is heard. */
  sink: GainNode
}

let shared: Analysis | null = null
let uses = 0

/** Browsers allow only a few contexts, so all analysers share one. Null where there is no sound. */
function acquireAnalysisContext(): Analysis | null {
  try {
    if (!shared) {
      const context = new AudioContext()
      const sink = context.createGain()
      sink.gain.value = 0
      sink.connect(context.destination)
      shared = { context, sink }
    }
  } catch {
    return null
  }
  uses++
  if (shared.context.state === 'suspended') shared.context.resume().catch(() => undefined)
  return shared
}

function releaseAnalysisContext(): void {
  if (!shared || --uses > 0) return
  shared.sink.disconnect()
  shared.context.close().catch(() => undefined)
  shared = null
}

function listenTo(track: MediaStreamTrack, { context, sink }: Analysis) {
  const source = context.createMediaStreamSource(new MediaStream([track]))
  const analyser = context.createAnalyser()
  analyser.fftSize = SAMPLES
  analyser.smoothingTimeConstant = SMOOTHING
  source.connect(analyser)
  analyser.connect(sink)
  const frame = new Uint8Array(SAMPLES)
  const gate = new SpeakingGate()
  return {
    isSpeaking(isMuted: boolean, now: number): boolean {
      if (isMuted || !track.enabled || track.muted || track.readyState === 'ended') {
        gate.reset()
        return false
      }
      analyser.getByteTimeDomainData(frame)
      return gate.update(rmsOfBytes(frame), now)
    },
    stop(): void {
      source.disconnect()
      analyser.disconnect()
    },
  }
}

export interface SpeakingEntry {
  key: string
  stream?: MediaStream | null
  muted?: boolean
}

type Flags = ReadonlyMap<string, boolean>

const NOBODY: Flags = new Map()

const sameFlags = (a: Flags, b: Flags) =>
  a.size === b.size && [...a].every(([key, flag]) => b.get(key) === flag)

/** Who is speaking, by key. Give it nobody while nobody looks: it works all the time. */
export function useSpeakingLevels(entries: readonly SpeakingEntry[]): Flags {
  const [speaking, setSpeaking] = useState(NOBODY)
  const latest = useLatest(entries)
  const hasStreams = entries.some(({ stream }) => stream)

  useEffect(() => {
    const analysis = hasStreams && acquireAnalysisContext()
    if (!analysis) return
    const listeners = new Map<MediaStreamTrack, ReturnType<typeof listenTo>>()
    let told = NOBODY
    let analysedAt = Number.NEGATIVE_INFINITY

    // Tracks are looked up each time: a stream says nothing when the page itself changes them.
    const analyse = (now: number) => {
      const flags = new Map<string, boolean>()
      const unused = new Map(listeners)
      for (const { key, stream, muted = false } of latest.current) {
        const track = stream?.getAudioTracks()[0]
        if (!track) continue
        const listener = listeners.get(track) ?? listenTo(track, analysis)
        listeners.set(track, listener)
        unused.delete(track)
        flags.set(key, listener.isSpeaking(muted, now))
      }
      for (const [track, listener] of unused) {
        listener.stop()
        listeners.delete(track)
      }
      if (sameFlags(told, flags)) return
      told = flags
      setSpeaking(flags)
    }

    let frame = requestAnimationFrame(function onFrame(now) {
      frame = requestAnimationFrame(onFrame)
      if (now - analysedAt < FRAME_SPACING_MS) return
      analysedAt = now
      analyse(now)
    })

    return () => {
      cancelAnimationFrame(frame)
      for (const listener of listeners.values()) listener.stop()
      releaseAnalysisContext()
      setSpeaking(NOBODY)
    }
  }, [hasStreams, latest])

  return speaking
}
