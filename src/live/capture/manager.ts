import { FifoMutex } from '#lib/fifo-mutex.ts'
import { Lifetime } from '../lifetime.ts'
import { ensureMediaExplained, useMediaExplainerStore } from './explainer.ts'
import { liveTrackOf, stopTracks, TRACK_KINDS, type TrackKind, trackOf } from './tracks.ts'

const TAG = '[media-stream-manager]'

export interface StreamRequest {
  audio?: boolean
  video?: boolean
  audioDeviceId?: string
  videoDeviceId?: string
}

export interface Devices {
  getUserMedia(constraints: MediaStreamConstraints): Promise<MediaStream>
  explain: typeof ensureMediaExplained
  /** Answers an open explanation with no. */
  stopExplaining(): void
}

function dropTrack(stream: MediaStream, kind: TrackKind): void {
  const track = trackOf(stream, kind)
  if (!track) return
  stream.removeTrack(track)
  track.stop()
}

/** A stream has one track of a kind. */
function replaceIn(stream: MediaStream, track: MediaStreamTrack): void {
  dropTrack(stream, track.kind as TrackKind)
  stream.addTrack(track)
}

const from = (deviceId?: string) => (deviceId ? { deviceId: { exact: deviceId } } : true)

/**
 * Holds the one capture of camera and microphone, and hands out clones of it. Requests take turns;
 * a device that opens for somebody who no longer wants it is closed at once.
 */
export class MediaStreamManager {
  private readonly devices: Devices
  private readonly turns = new FifoMutex()
  private readonly clones = new Map<string, MediaStream>()
  private globalStream: MediaStream | null = null
  private cloneCounter = 0
  private untilCleanup = new Lifetime()

  constructor(devices: Devices) {
    this.devices = devices
  }

  /** The clone holds only kinds that were asked for, and none that an open capture lacks. */
  getStream(
    { audio = true, video = true, audioDeviceId, videoDeviceId }: StreamRequest = {},
    wanted = new Lifetime(),
  ): Promise<{ stream: MediaStream; cloneId: string }> {
    const kinds = TRACK_KINDS.filter((kind) => ({ audio, video })[kind])
    const deviceIds = { audio: audioDeviceId, video: videoDeviceId }
    return this.inTurn(wanted, async (life) => {
      for (const kind of kinds) {
        const deviceId = deviceIds[kind]
        if (deviceId && trackOf(this.globalStream, kind)) await this.move(kind, deviceId, life)
      }
      life.throwIfOver()
      if (!this.globalStream) {
        await this.explain(kinds, life)
        const constraints = {
          audio: audio && from(audioDeviceId),
          video: video && from(videoDeviceId),
        }
        this.globalStream = await this.open(constraints, life)
      }
      const stream = new MediaStream(
        kinds.flatMap((kind) => trackOf(this.globalStream, kind)?.clone() ?? []),
      )
      const cloneId = `clone-${++this.cloneCounter}`
      this.clones.set(cloneId, stream)
      if (life.isOver) this.releaseStream(cloneId)
      life.throwIfOver()
      return { stream, cloneId }
    })
  }

  /**
   * Gives a clone the kind that it lacks or has lost, switched off, and leaves its other track running.
   * Another device of that kind will do if the one that is asked for has gone.
   */
  addTrack(
    cloneId: string,
    kind: TrackKind,
    deviceId?: string,
    wanted = new Lifetime(),
  ): Promise<void> {
    return this.inTurn(wanted, async (life) => {
      let source = liveTrackOf(this.globalStream, kind)
      if (!source) {
        await this.explain([kind], life)
        source = trackOf(await this.open({ [kind]: deviceId ? { deviceId } : true }, life), kind)
        if (source && this.globalStream) replaceIn(this.globalStream, source)
        else source?.stop()
      }
      const clone = this.clones.get(cloneId)
      if (source && clone && !liveTrackOf(clone, kind)) {
        replaceIn(clone, Object.assign(source.clone(), { enabled: false }))
      }
      this.closeUnused()
    })
  }

  /** Moves the capture and its clones to another device. What was switched off stays off. */
  replaceTrack(kind: TrackKind, deviceId: string, wanted = new Lifetime()): Promise<void> {
    return this.inTurn(wanted, (life) => this.move(kind, deviceId, life))
  }

  /** Closes one of a clone's devices, and leaves the other running. */
  closeTrack(cloneId: string, kind: TrackKind): void {
    const clone = this.clones.get(cloneId)
    if (clone) dropTrack(clone, kind)
    this.closeUnused()
  }

  releaseStream(cloneId: string): void {
    const clone = this.clones.get(cloneId)
    if (!clone) {
      console.warn(TAG, `Clone ${cloneId} not found`)
      return
    }
    stopTracks(clone)
    this.clones.delete(cloneId)
    this.closeUnused()
  }

  getGlobalStream(): MediaStream | null {
    return this.globalStream
  }

  getActiveCloneCount(): number {
    return this.clones.size
  }

  /** Releases every clone, and ends the requests that still wait. */
  cleanup(): void {
    this.untilCleanup.end()
    this.untilCleanup = new Lifetime()
    for (const cloneId of [...this.clones.keys()]) this.releaseStream(cloneId)
  }

  private async inTurn<Value>(wanted: Lifetime, work: (life: Lifetime) => Promise<Value>) {
    const life = new Lifetime(wanted, this.untilCleanup)
    try {
      return await life.inTurn(this.turns, () => work(life))
    } finally {
      life.end()
    }
  }

  private async explain(kinds: readonly TrackKind[], life: Lifetime): Promise<void> {
    const asked = { mic: kinds.includes('audio'), camera: kinds.includes('video') }
    const answered = life.onEnd(() => this.devices.stopExplaining())
    const ok = await life.wait(this.devices.explain(asked, () => !life.isOver))
    answered()
    if (!ok) throw new DOMException('Media permission explainer dismissed', 'NotAllowedError')
  }

  private open(constraints: MediaStreamConstraints, life: Lifetime): Promise<MediaStream> {
    life.throwIfOver()
    return life.wait(this.devices.getUserMedia(constraints), stopTracks)
  }

  private async move(kind: TrackKind, deviceId: string, life: Lifetime): Promise<void> {
    if (!this.globalStream) throw new Error('No global stream exists. Call getStream() first.')
    const track = trackOf(await this.open({ [kind]: from(deviceId) }, life), kind)
    if (!track) throw new Error(`Failed to get ${kind} track from device ${deviceId}`)
    // The last clone may have gone while the device opened.
    if (!this.globalStream) {
      track.stop()
      return
    }
    replaceIn(this.globalStream, track)
    for (const clone of this.clones.values()) {
      const old = trackOf(clone, kind)
      if (old) replaceIn(clone, Object.assign(track.clone(), { enabled: old.enabled }))
    }
    this.closeUnused()
  }

  private closeUnused(): void {
    if (!this.globalStream) return
    const clones = [...this.clones.values()]
    for (const kind of TRACK_KINDS) {
      if (!clones.some((clone) => trackOf(clone, kind))) dropTrack(this.globalStream, kind)
    }
    if (clones.length > 0) return
    this.globalStream = null
    this.cloneCounter = 0
  }
}

export const mediaStreamManager = new MediaStreamManager({
  getUserMedia: (constraints) => navigator.mediaDevices.getUserMedia(constraints),
  explain: ensureMediaExplained,
  stopExplaining: () => useMediaExplainerStore.getState().settle(false),
})
