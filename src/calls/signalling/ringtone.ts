import { pageSound } from '#core/page/sound.ts'

const PERIOD_MS = 2500

/** Times are in seconds, as the platform counts them. */
const TONES = [
  { pitch: 440, start: 0 },
  { pitch: 554, start: 0.35 },
]
const VOLUME = 0.12
const ATTACK = 0.05
const FADED = 0.5
const LENGTH = 0.55

let ringing: { timer?: ReturnType<typeof setTimeout> } | null = null

/** Returns its last tone. */
function ringOnce(audio: AudioContext): OscillatorNode | undefined {
  let last: OscillatorNode | undefined
  for (const { pitch, start } of TONES) {
    const from = audio.currentTime + start
    const tone = audio.createOscillator()
    const volume = audio.createGain()
    tone.frequency.value = pitch
    volume.gain.setValueAtTime(0, from)
    volume.gain.linearRampToValueAtTime(VOLUME, from + ATTACK)
    volume.gain.linearRampToValueAtTime(0, from + FADED)
    tone.connect(volume).connect(audio.destination)
    tone.start(from)
    tone.stop(from + LENGTH)
    last = tone
  }
  return last
}

async function ring(loop: NonNullable<typeof ringing>): Promise<void> {
  await pageSound.play((audio) => (ringing === loop ? ringOnce(audio) : undefined))
  if (ringing === loop) loop.timer = setTimeout(() => void ring(loop), PERIOD_MS)
}

export function stopRingtone(): void {
  clearTimeout(ringing?.timer)
  ringing = null
}

export function startRingtone(): void {
  if (ringing) return
  ringing = {}
  void ring(ringing)
}
