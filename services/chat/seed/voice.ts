const SAMPLES_A_SECOND = 8000
const NOTE_SECONDS = 0.5
/** A lullaby of steps on a scale, hummed. */
const NOTES = [0, 2, 4, 2, 0, 4, 7, 4, 5, 4, 2, 0, 2, 0]

export const VOICE_MS = NOTES.length * NOTE_SECONDS * 1000

/** A small sound file, one byte a sample, that every browser plays. */
export function hummedTune(): Uint8Array {
  const length = (VOICE_MS / 1000) * SAMPLES_A_SECOND
  const file = Buffer.alloc(44 + length)
  file.write('RIFF', 0)
  file.writeUInt32LE(36 + length, 4)
  file.write('WAVEfmt ', 8)
  file.writeUInt32LE(16, 16)
  file.writeUInt16LE(1, 20)
  file.writeUInt16LE(1, 22)
  file.writeUInt32LE(SAMPLES_A_SECOND, 24)
  file.writeUInt32LE(SAMPLES_A_SECOND, 28)
  file.writeUInt16LE(1, 32)
  file.writeUInt16LE(8, 34)
  file.write('data', 36)
  file.writeUInt32LE(length, 40)
  for (let sample = 0; sample < length; sample++) {
    const seconds = sample / SAMPLES_A_SECOND
    const note = NOTES[Math.floor(seconds / NOTE_SECONDS)] ?? 0
    const swell = Math.sin(((seconds % NOTE_SECONDS) / NOTE_SECONDS) * Math.PI)
    const wave = Math.sin(2 * Math.PI * 220 * 2 ** (note / 12) * seconds)
    file[44 + sample] = 128 + Math.round(90 * swell * wave)
  }
  return file
}
