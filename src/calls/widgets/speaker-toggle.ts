import { useEffect, useState } from 'react'
import { setShellSpeaker } from '#core/config/ask-shell.ts'
import { isNativeShell } from '#core/config/platform.ts'
import { soundContainer } from '#live/session/remote-sound.ts'

const USUAL_OUTPUT = ''

const canChooseAudioOutput = () => 'setSinkId' in HTMLMediaElement.prototype

/** Browsers do not say which output is a loudspeaker: only its label does. */
async function findLoudspeakerOutput(): Promise<string> {
  try {
    const loudspeaker = (await navigator.mediaDevices.enumerateDevices()).find(
      ({ kind, deviceId, label }) =>
        kind === 'audiooutput' && deviceId !== 'default' && /speaker|بلندگو/i.test(label),
    )
    return loudspeaker?.deviceId ?? USUAL_OUTPUT
  } catch {
    return USUAL_OUTPUT
  }
}

function routeMediaOutput(container: HTMLElement, deviceId: string): void {
  for (const element of Array.from(container.querySelectorAll('audio'))) {
    element.setSinkId(deviceId).catch(() => undefined)
  }
}

/** Moves all sound to the loudspeaker until the result is called, also of people who come later. */
function playOnLoudspeaker(): () => void {
  const container = soundContainer()
  let output = findLoudspeakerOutput()
  const route = () => {
    const chosen = output
    void chosen.then((deviceId) => chosen === output && routeMediaOutput(container, deviceId))
  }
  const arrivals = new MutationObserver(route)
  arrivals.observe(container, { childList: true })
  route()
  return () => {
    arrivals.disconnect()
    output = Promise.resolve(USUAL_OUTPUT)
    route()
  }
}

function playOnPhoneSpeaker(): () => void {
  void setShellSpeaker(true)
  return () => void setShellSpeaker(false)
}

/** Moves the session's sound to the loudspeaker, and back when the screen goes. */
export function useSpeakerToggle() {
  const [speakerOn, setSpeakerOn] = useState(false)
  useEffect(() => {
    if (!speakerOn) return
    if (isNativeShell()) return playOnPhoneSpeaker()
    return canChooseAudioOutput() ? playOnLoudspeaker() : undefined
  }, [speakerOn])
  return {
    speakerOn,
    toggleSpeaker: () => setSpeakerOn(!speakerOn),
    speakerSupported: isNativeShell() || canChooseAudioOutput(),
  }
}
