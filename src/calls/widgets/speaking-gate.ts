const SPEAKING_GATE_DEFAULTS = {
  smoothing: 0.4,
  minLevel: 0.022,
  floorRatio: 2.5,
  floorMargin: 0.01,
  /** Longer than the pause between two words. */
  holdMs: 600,
}

const FIRST_FLOOR = 0.006
const FLOOR_FALL = 0.25
const FLOOR_RISE = 0.002
const RELEASE_RATIO = 0.6
/** Louder than this is a voice, and must not be learnt as the room's noise. */
const FLOOR_FREEZE = 1.6

/** The loudness of an analyser's frame, in which 128 is silence. */
export function rmsOfBytes(bytes: Uint8Array): number {
  if (bytes.length === 0) return 0
  const squares = bytes.reduce((sum, byte) => sum + ((byte - 128) / 128) ** 2, 0)
  return Math.sqrt(squares / bytes.length)
}

/** Tells a voice from the noise of its room, which it learns as it listens. */
export class SpeakingGate {
  currentLevel = 0
  isSpeaking = false
  private floor = FIRST_FLOOR
  private lastActiveAt = 0
  private readonly options: typeof SPEAKING_GATE_DEFAULTS

  constructor(options: Partial<typeof SPEAKING_GATE_DEFAULTS> = {}) {
    this.options = { ...SPEAKING_GATE_DEFAULTS, ...options }
  }

  get threshold(): number {
    const { minLevel, floorRatio, floorMargin } = this.options
    return Math.max(minLevel, this.floor * floorRatio + floorMargin)
  }

  update(input: number, now: number): boolean {
    this.currentLevel += this.options.smoothing * (input - this.currentLevel)
    const level = this.currentLevel
    const isVoice = this.isSpeaking && level >= FLOOR_FREEZE * this.threshold
    if (level < this.floor) this.floor += FLOOR_FALL * (level - this.floor)
    else if (!isVoice) this.floor += FLOOR_RISE * (level - this.floor)

    if (level >= this.threshold * (this.isSpeaking ? RELEASE_RATIO : 1)) {
      this.isSpeaking = true
      this.lastActiveAt = now
    } else if (now - this.lastActiveAt >= this.options.holdMs) {
      this.isSpeaking = false
    }
    return this.isSpeaking
  }

  reset(): void {
    this.currentLevel = 0
    this.isSpeaking = false
    this.floor = FIRST_FLOOR
    this.lastActiveAt = 0
  }
}
