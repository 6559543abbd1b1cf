import { liveTrackOf } from '#live/capture/tracks.ts'
import type { ConferenceState } from '#live/conference.ts'
import type { createRoomCall } from '#live/session/room-call.ts'
import { createMuteReports } from './mute-reports.ts'

export type RoomCallActions = ReturnType<typeof createRoomCall>['actions']

export interface DeviceChoice {
  microphone: boolean
  camera: boolean
}

interface DeviceParts {
  call: RoomCallActions
  session(): ConferenceState
  untilInSight(): Promise<void>
  /** Whether what this device sends gets through. */
  isHeard(): boolean
  reportMuted(muted: boolean): Promise<unknown>
  say: { microphoneOn(): void; deviceFailed(reason: string): void }
  showMutedByStaff(isShown: boolean): void
}

/** The session alone knows what is on: nothing here keeps a flag for it. */
export function devicesOf({ localStream, isMuted, isVideoOff }: ConferenceState) {
  const hasMicrophone = Boolean(liveTrackOf(localStream, 'audio'))
  const hasCamera = Boolean(liveTrackOf(localStream, 'video'))
  return {
    hasMicrophone,
    hasCamera,
    micOn: hasMicrophone && !isMuted,
    camOn: hasCamera && !isVideoOff,
  }
}

/** A speaker's microphone and camera, and what the roster says of them. */
export function createDevices(parts: DeviceParts) {
  const { call, session, reportMuted, say, showMutedByStaff } = parts
  const reports = createMuteReports(reportMuted)
  const now = () => devicesOf(session())
  let opening: object | null = null
  let isListedOpen = false
  let isSilenced = false
  let hasReported = false
  let isNewOnAir = false

  function report(): Promise<void> {
    hasReported = true
    isListedOpen = now().micOn
    if (isListedOpen) {
      isSilenced = false
      showMutedByStaff(false)
    }
    return reports.report(!isListedOpen)
  }

  /** Says once that others hear the microphone, and not before they can. */
  function followLine(): void {
    if (!isNewOnAir || !parts.isHeard()) return
    isNewOnAir = false
    if (now().micOn) say.microphoneOn()
  }

  /** Works also while the browser still asks for the microphone, which then comes as it was set. */
  function setMuted(muted: boolean): void {
    if (session().isMuted !== muted) call.toggleMic()
  }

  /** Opens devices by `start`. Answers whether their owner is still on stage and waiting for them. */
  async function open(start: (isWanted: () => boolean) => Promise<unknown>): Promise<boolean> {
    if (opening) return false
    const attempt = {}
    opening = attempt
    try {
      await start(() => opening === attempt)
    } catch (error) {
      if (opening === attempt) say.deviceFailed(error instanceof Error ? error.message : '')
    }
    if (opening !== attempt) return false
    opening = null
    return true
  }

  /** Opens the chosen devices. The service is told what came of it, not what was hoped for. */
  async function startStageMedia({ microphone, camera }: DeviceChoice): Promise<boolean> {
    const isStillWanted = await open(async (isWanted) => {
      // The media room may refuse a microphone that staff have muted until its owner has said otherwise.
      if (microphone && isSilenced) await reports.report(false)
      await parts.untilInSight()
      if (!isWanted()) return
      if (microphone) setMuted(false)
      if (camera && session().isVideoOff) call.toggleCam()
      if (microphone || camera) await call.startVoiceAtLeast({ audio: microphone, video: camera })
    })
    if (!isStillWanted) return false
    isNewOnAir = now().micOn
    followLine()
    void report()
    return true
  }

  /** Also while they are still opening. */
  const isInUse = () => opening !== null || session().localStream !== null

  return {
    startStageMedia,
    followLine,
    isInUse,

    toggleMicrophone(): void {
      const { hasMicrophone, micOn, camOn } = now()
      if (!hasMicrophone) return void startStageMedia({ microphone: true, camera: camOn })
      setMuted(micOn)
      void report()
    },

    toggleCamera(): void {
      const { hasMicrophone, hasCamera } = now()
      if (hasCamera) call.toggleCam()
      else if (hasMicrophone) void open(() => call.startCamera())
      else void startStageMedia({ microphone: false, camera: true })
    },

    /** Closes the devices, also those still opening. Answers whether there was anything to stop. */
    stop(): boolean {
      const wasRunning = isInUse()
      opening = null
      isListedOpen = false
      isSilenced = false
      hasReported = false
      isNewOnAir = false
      reports.forget()
      showMutedByStaff(false)
      call.stopMedia()
      return wasRunning
    },

    followRoster(muted: boolean, askedAt: number): void {
      const verdict = reports.judge(muted, askedAt)
      if (verdict === 'mutedByStaff') {
        isListedOpen = false
        isSilenced = true
        call.muteByStaff()
        showMutedByStaff(true)
      } else if (verdict === 'untold' && muted === now().micOn) void report()
      // An earlier visit, or a device that this one has displaced, has left the microphone listed as open.
      else if (!muted && !hasReported && !opening && session().isMediaInitialized) void report()
    },

    /** Reports a microphone that is unplugged or fails, unless another device has displaced this one. */
    followSession(): void {
      if (!isListedOpen || opening || now().hasMicrophone) return
      isListedOpen = false
      // Only after the session has said why.
      queueMicrotask(() => session().isDisplaced || void report())
    },
  }
}
