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

/** Kept for the page's life: one that was allowed to sound once may do so again unasked. */
let audio: AudioContext | undefined
let lastTone: OscillatorNode | undefined
let ringing: { timer?: ReturnType<typeof setTimeout> } | null = null

function ringOnce(context: AudioContext): void {
  for (const { pitch, start } of TONES) {
    const from = context.currentTime + start
    const tone = context.createOscillator()
    const volume = context.createGain()
    tone.frequency.value = pitch
    volume.gain.setValueAtTime(0, from)
    volume.gain.linearRampToValueAtTime(VOLUME, from + ATTACK)
    volume.gain.linearRampToValueAtTime(0, from + FADED)
    tone.connect(volume).connect(context.destination)
    tone.start(from)
    tone.stop(from + LENGTH)
    // Even while it is silent, the sound would cost the phone a part of every frame.
    tone.onended = () => {
      if (tone === lastTone) void context.suspend().catch(() => undefined)
    }
    lastTone = tone
  }
}

async function ring(loop: NonNullable<typeof ringing>): Promise<void> {
  try {
    audio ??= new AudioContext()
    // Browsers keep sound back until somebody has touched the page.
    await audio.resume()
    if (ringing === loop && audio.state === 'running') ringOnce(audio)
  } catch {
    // The call shows all the same.
  }
  if (ringing === loop) loop.timer = setTimeout(() => void ring(loop), PERIOD_MS)
}

export function stopRingtone(): void {
  clearTimeout(ringing?.timer)
  ringing = null
}

export function startRingtone(): void {
  stopRingtone()
  ringing = {}
  void ring(ringing)
}
