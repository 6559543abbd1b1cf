import { useEffect, useRef, useState } from 'react'
import { liveTrackOf } from '#live/capture/tracks.ts'
import type { useRoomCall } from '#live/session/use-room-call.ts'
import { useLatest } from '#ui/use-latest.ts'
import { isCallInView, useIsCallInView } from './in-view.ts'

/** Longer than anybody needs to answer a question of the browser that they have seen. */
const MIC_WATCHDOG_MS = 20_000

type MediaNotice = 'micWatchdog' | 'cameraFallback' | 'micUnavailable'

/** Opens the microphone once the room is ready, and the camera for whoever has agreed to that. */
export function useCallMedia(room: ReturnType<typeof useRoomCall>, beganAsVideo: boolean) {
  const { connectionState, localStream, isVideoOff } = room
  const [notice, setNotice] = useState<MediaNotice | null>(null)
  const [startsUnderWay, setStartsUnderWay] = useState(0)
  // Not the kind of the call: that may turn to video while this person stays with their voice.
  const [usesCamera, setUsesCamera] = useState(beganAsVideo)
  /** The camera waits: it was to open by itself while nobody could have seen that. */
  const [isCameraDue, setCameraDue] = useState(false)
  const isStarted = useRef(false)

  async function open(video: boolean): Promise<MediaNotice | null> {
    try {
      return (await room.startVoiceAtLeast({ audio: true, video })) ? 'cameraFallback' : null
    } catch {
      return 'micUnavailable'
    }
  }

  async function start(): Promise<void> {
    setNotice(null)
    setStartsUnderWay((count) => count + 1)
    const wantsCamera = usesCamera && !isVideoOff
    const mayOpen = isCallInView()
    setCameraDue(wantsCamera && !mayOpen)
    const failure = await open(wantsCamera && mayOpen)
    // Shown as off from now on, the camera must not open with the next start.
    if (failure === 'cameraFallback') setUsesCamera(false)
    setNotice(failure)
    setStartsUnderWay((count) => count - 1)
  }

  // A room that fails closes its devices, and may join again by itself.
  const latestStart = useLatest(start)
  useEffect(() => {
    if (connectionState === 'error' || connectionState === 'idle') isStarted.current = false
    if (connectionState !== 'media_ready' || isStarted.current) return
    isStarted.current = true
    void latestStart.current()
  }, [connectionState, latestStart])

  const hasStream = localStream !== null
  useEffect(() => {
    if (startsUnderWay === 0 || hasStream) return
    const watchdog = setTimeout(() => setNotice('micWatchdog'), MIC_WATCHDOG_MS)
    return () => clearTimeout(watchdog)
  }, [startsUnderWay, hasStream])

  /** Answers whether the camera is on. Out of view it waits: the press that led here may be long ago. */
  async function turnCameraOn(): Promise<boolean> {
    setUsesCamera(true)
    const mayOpen = isCallInView()
    setCameraDue(!mayOpen)
    if (!mayOpen) return false
    if (!isStarted.current) return !isVideoOff || room.toggleCam()
    try {
      const stream = await room.startCamera()
      setNotice(null)
      return stream !== null
    } catch {
      setNotice(hasStream ? 'cameraFallback' : 'micUnavailable')
      return false
    }
  }

  const isInView = useIsCallInView()
  const latestTurnCameraOn = useLatest(turnCameraOn)
  useEffect(() => {
    if (isCameraDue && isInView) void latestTurnCameraOn.current()
  }, [isCameraDue, isInView, latestTurnCameraOn])

  // The microphone may be unplugged, or given up after a rejoin.
  const isInRoom = connectionState === 'media_ready' || connectionState === 'reconnecting'
  const isSettled = isStarted.current && startsUnderWay === 0 && isInRoom
  const isMicOpen = Boolean(liveTrackOf(localStream, 'audio'))
  const isMicLost = isSettled && !isMicOpen

  function rejoin(): void {
    room.resetToIdle()
    void room.joinRoom()
  }

  // Once a device is open, the session alone knows.
  const isCameraOff = isVideoOff || (!hasStream && (!usesCamera || notice === 'micUnavailable'))
  return {
    notice: isMicLost ? 'micUnavailable' : notice,
    start,
    rejoin,
    // Neither while the browser still asks for it nor after the room is lost can anybody be heard.
    isMuted: room.isMuted || !isMicOpen,
    toggleMic(): void {
      if (!isMicLost) {
        // One that is still to open is asked to come unmuted.
        if (isMicOpen || room.isMuted) room.toggleMic()
        if (connectionState === 'error') rejoin()
        return
      }
      const opened = room.startMicrophone().then(() => setNotice(null))
      // The notice says already that there is none to open.
      opened.catch(() => {})
    },
    isCameraOff,
    turnCameraOn,
    toggleCamera: () => void (isCameraOff ? turnCameraOn() : room.toggleCam()),
  }
}
