import type { Clock } from '#core/page/clock.ts'
import { FifoMutex } from '#lib/fifo-mutex.ts'
import { classifyMediaError } from '../capture/errors.ts'
import type { MediaStreamManager, StreamRequest } from '../capture/manager.ts'
import { liveTrackOf, stopTracks, TRACK_KINDS, type TrackKind, trackOf } from '../capture/tracks.ts'
import { Lifetime } from '../lifetime.ts'
import type { RoomParts } from '../room-sync/room.ts'
import { liveTexts } from '../texts.ts'

export interface MediaParts extends Pick<RoomParts, 'store' | 'sfu' | 'say' | 'inCallContext'> {
  clock: Clock
  capture: MediaStreamManager
  /** Returns how to take it back. */
  whenInSight(run: () => void): () => void
  startScreenCapture(): Promise<MediaStream>
  showScreenShareFailure(error: unknown): void
}

/** Whoever presses "Mute" just as a host mutes them meets a button that says "Unmute" by then. */
const SAME_MOMENT_MS = 500

interface MediaSession {
  life: Lifetime
  selfId: string
  /** From the first complete join until an error or the end; also while it joins again. */
  isUnderWay(): boolean
  hasTransports(): boolean
}

/**
 * One's own microphone, camera and screen. Only `show` switches a track, and it tells the store in
 * the same breath. What starts a device answers null when it was stopped, or left, meanwhile.
 */
export function createOwnMedia(parts: MediaParts, session: MediaSession) {
  const { store, sfu, capture, clock } = parts
  const { selfId } = session
  const choice = { muted: false, mutedByHost: false, cameraOff: false }
  /** The device to open when the camera is turned on again: the last one, or one chosen since. */
  let cameraId: string | undefined
  const turns = new FifoMutex()
  let untilStopped = new Lifetime(session.life)
  let held: { stream: MediaStream; cloneId: string } | null = null
  let forgetUnmute = () => {}
  let mutedByHostAt = Number.NEGATIVE_INFINITY
  let share: { life: Lifetime; stream: MediaStream | null } | null = null

  function show(): void {
    if (session.life.isOver) return
    const localStream = held?.stream ?? null
    const screenShareStream = share?.stream ?? null
    const [microphone, camera] = TRACK_KINDS.map((kind) => liveTrackOf(localStream, kind))
    const isProducing = localStream !== null
    const isScreenSharing = screenShareStream !== null
    const isMuted = choice.muted || choice.mutedByHost || (isProducing && !microphone)
    const isVideoOff = choice.cameraOff || (isProducing && !camera)
    if (microphone) microphone.enabled = !isMuted
    if (camera) camera.enabled = !isVideoOff
    store.setState({ localStream, isMuted, isVideoOff, screenShareStream, isScreenSharing })
    const own = {
      isMuted: isMuted || !microphone,
      ...{ isProducing, isScreenSharing, isVideoOn: isProducing && !isVideoOff },
    }
    const { addOrUpdateParticipant, updateParticipant } = store.getState()
    if (isProducing || isScreenSharing) addOrUpdateParticipant(selfId, own)
    else updateParticipant(selfId, own)
  }

  /** Whoever was muted already has read "Unmute" all along, and means it. */
  function noteMute(): void {
    if (!store.getState().isMuted) mutedByHostAt = clock.now()
  }

  /** One's own press, which lifts a host's mute as well. */
  function chooseMuted(muted: boolean): void {
    // A device may set its clock back meanwhile.
    choice.muted = muted || Math.abs(clock.now() - mutedByHostAt) < SAME_MOMENT_MS
    choice.mutedByHost = false
    show()
  }

  function release(): void {
    if (!held) return
    sfu.stopProducing()
    capture.releaseStream(held.cloneId)
    held = null
    show()
  }

  /** Closes the device too: its light goes out, and the others see a face or a name, not a black picture. */
  function closeCamera(): void {
    const camera = trackOf(held?.stream ?? null, 'video')
    if (!held || !camera) return
    cameraId = camera.getSettings().deviceId
    if (trackOf(held.stream, 'audio')) {
      sfu.stopProducing(['video'])
      capture.closeTrack(held.cloneId, 'video')
    } else release()
  }

  /** A call says it in its own place. */
  function warn(problem: 'microphoneLost' | 'voiceOnly'): void {
    if (!parts.inCallContext()) parts.say('warning', liveTexts()(`live.media.${problem}`))
  }

  /** What is shown as off must not come on again by itself, so a lost device counts as a choice. */
  function dropLostDevice({ target }: Event): void {
    const kind = TRACK_KINDS.find((it) => trackOf(held?.stream ?? null, it) === target)
    if (!kind) return
    if (kind === 'audio') {
      if (!store.getState().isMuted) warn('microphoneLost')
      choice.muted = true
      sfu.stopProducing([kind])
    } else {
      choice.cameraOff = true
      closeCamera()
    }
    show()
  }

  /** Shows what is open, and sends it. Between two joins nothing is sent: the next join does that. */
  async function send(): Promise<void> {
    // The camera may have been switched off while it was still opening.
    if (choice.cameraOff) closeCamera()
    for (const track of held?.stream.getTracks() ?? [])
      track.addEventListener('ended', dropLostDevice)
    show()
    if (held && session.hasTransports()) await sfu.produce(held.stream, selfId)
  }

  async function inTurn(work: (life: Lifetime) => Promise<void>): Promise<MediaStream | null> {
    const life = untilStopped
    try {
      await life.inTurn(turns, () => work(life))
    } catch (error) {
      if (life.isOver) return null
      const problem = classifyMediaError(error)
      console.warn('[room-call]', problem)
      throw new Error(problem.userMessage)
    }
    return life.isOver ? null : (held?.stream ?? null)
  }

  async function open(request: StreamRequest, life: Lifetime): Promise<void> {
    release()
    const opened = await capture.getStream(request, life)
    if (life.isOver) return capture.releaseStream(opened.cloneId)
    held = opened
    try {
      await life.wait(send())
    } catch (error) {
      if (held === opened) release()
      throw error
    }
  }

  async function add(kind: TrackKind, life: Lifetime): Promise<void> {
    const isCamera = kind === 'video'
    if (!held) return open({ audio: true, video: isCamera }, life)
    await capture.addTrack(held.cloneId, kind, isCamera ? cameraId : undefined, life)
    await life.wait(send())
  }

  function requireRoom(): void {
    if (!session.isUnderWay()) throw new Error(liveTexts()('live.join.notReady'))
  }

  async function startMedia(request: StreamRequest = {}) {
    requireRoom()
    return inTurn((life) => open(request, life))
  }

  async function sendScreen(): Promise<void> {
    const sent = share
    if (!sent?.stream || !session.hasTransports()) return
    try {
      await sent.life.wait(sfu.produceScreen(sent.stream, selfId))
    } catch {
      if (!sent.life.isOver) giveUpShare(new Error(liveTexts()('live.screen.unsent')))
    }
  }

  function giveUpShare(error: unknown): void {
    share?.life.end()
    parts.showScreenShareFailure(error)
  }

  /** Says itself why a share has failed, and answers null. */
  async function startScreenShare(): Promise<MediaStream | null> {
    requireRoom()
    if (share) throw new Error(liveTexts()('live.screen.already'))
    const life = new Lifetime(untilStopped)
    share = { life, stream: null }
    life.onEnd(() => {
      share = null
      sfu.stopScreenShare()
      show()
    })
    const stream = await life.wait(parts.startScreenCapture(), stopTracks).catch((error) => {
      if (!life.isOver) giveUpShare(error)
      return null
    })
    if (stream) life.onEnd(() => stopTracks(stream))
    if (!stream || life.isOver) return null
    // The browser has a button of its own to end a share.
    trackOf(stream, 'video')?.addEventListener('ended', () => life.end())
    share = { life, stream }
    show()
    await sendScreen()
    return life.isOver ? null : stream
  }

  /** Closes every device, and gives up those that are still opening. The choices stay. */
  function close(): void {
    const stopped = untilStopped
    untilStopped = new Lifetime(session.life)
    stopped.end()
    release()
  }

  session.life.onEnd(release)
  session.life.onEnd(() => forgetUnmute())

  return {
    show,
    close,
    /** Sends again after a join what was on before, as muted as it was. */
    resend(): void {
      const sent = held
      send().catch(() => {
        if (held !== sent || sfu.willSendAgain()) return
        release()
        parts.say('error', liveTexts()('live.media.notResumed'))
      })
      void sendScreen()
    },
    /** A host lifts only a host's mute. */
    setMutedByHost(muted: boolean, then: () => void): void {
      const obey = () => {
        choice.mutedByHost = muted
        if (muted) noteMute()
        show()
        then()
      }
      forgetUnmute()
      if (muted) obey()
      else forgetUnmute = parts.whenInSight(obey)
    },

    controls: {
      startMedia,
      startMediaWithDevices: (devices: Pick<StreamRequest, 'audioDeviceId' | 'videoDeviceId'>) =>
        startMedia({ ...devices, audio: true, video: true }),
      startAudioOnly: () => startMedia({ audio: true, video: false }),
      /** Goes on by voice where the camera cannot be had. Answers whether it had to. */
      async startVoiceAtLeast(request: StreamRequest): Promise<boolean> {
        try {
          await startMedia(request)
          return false
        } catch (error) {
          if (!request.audio || !request.video) throw error
          if (await startMedia({ ...request, video: false })) warn('voiceOnly')
          return true
        }
      },
      /** Turns the microphone on, opening another if it is lost. The camera goes on as it is. */
      async startMicrophone() {
        requireRoom()
        chooseMuted(false)
        if (liveTrackOf(held?.stream ?? null, 'audio')) return
        try {
          await inTurn((life) => add('audio', life))
        } catch (error) {
          choice.muted = held !== null
          show()
          throw error
        }
      },
      /** Turns the camera on, opening it if need be. The microphone goes on as it is. */
      async startCamera() {
        requireRoom()
        choice.cameraOff = false
        show()
        try {
          return await inTurn((life) => add('video', life))
        } catch (error) {
          // Or the camera would come on with the next transport, after its owner was told that it could not.
          choice.cameraOff = true
          closeCamera()
          show()
          throw error
        }
      },
      /** Also ends a screen share. The next start begins unmuted, unless a host has muted. */
      stopMedia(): void {
        close()
        Object.assign(choice, { muted: false, cameraOff: false })
        show()
      },
      async switchDevice(deviceKind: MediaDeviceKind, deviceId: string): Promise<void> {
        if (deviceKind === 'audiooutput') return
        const kind = deviceKind === 'audioinput' ? 'audio' : 'video'
        // A camera that is off stays closed: this one opens when it is turned on.
        if (kind === 'video') cameraId = deviceId
        await inTurn(async (life) => {
          if (!trackOf(held?.stream ?? null, kind)) return
          await capture.replaceTrack(kind, deviceId, life)
          await life.wait(send())
        })
      },
      /** Answers whether the microphone is on now. The choice counts also while it is still opening. */
      toggleMic(): boolean {
        chooseMuted(!store.getState().isMuted)
        return !store.getState().isMuted
      },
      /** By staff of an event, whose mute only its owner lifts. */
      muteByStaff(): void {
        noteMute()
        chooseMuted(true)
      },
      /** As if both had been switched off by hand: only another press brings them back. */
      switchOff(): void {
        Object.assign(choice, { muted: true, cameraOff: true })
        closeCamera()
        show()
      },
      /** Answers whether the camera is on now. Only `startCamera` opens one that is closed. */
      toggleCam(): boolean {
        choice.cameraOff =
          !store.getState().isVideoOff || (held !== null && !liveTrackOf(held.stream, 'video'))
        if (choice.cameraOff) closeCamera()
        show()
        return !store.getState().isVideoOff
      },
      startScreenShare,
      stopScreenShare: () => share?.life.end(),
    },
  }
}
