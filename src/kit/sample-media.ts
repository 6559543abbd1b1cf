const SAMPLE_RATE = 8000

/** Speech, as far as its waveform shows: syllables that swell and fade. */
function voiceNote(seconds: number, pitch: number): Blob {
  const count = seconds * SAMPLE_RATE
  const file = new DataView(new ArrayBuffer(44 + 2 * count))
  const write = (offset: number, text: string) => {
    for (let index = 0; index < text.length; index++) {
      file.setUint8(offset + index, text.charCodeAt(index))
    }
  }
  write(0, 'RIFF')
  file.setUint32(4, 36 + 2 * count, true)
  write(8, 'WAVEfmt ')
  file.setUint32(16, 16, true)
  file.setUint16(20, 1, true)
  file.setUint16(22, 1, true)
  file.setUint32(24, SAMPLE_RATE, true)
  file.setUint32(28, 2 * SAMPLE_RATE, true)
  file.setUint16(32, 2, true)
  file.setUint16(34, 16, true)
  write(36, 'data')
  file.setUint32(40, 2 * count, true)
  for (let index = 0; index < count; index++) {
    const time = index / SAMPLE_RATE
    const loudness = 0.25 + 0.35 * Math.abs(Math.sin(time * 7) + 0.6 * Math.sin(time * 17))
    const sample = loudness * Math.sin(2 * Math.PI * pitch * time)
    file.setInt16(44 + 2 * index, sample * 30_000, true)
  }
  return new Blob([file], { type: 'audio/wav' })
}

function picture(): string {
  const canvas = document.createElement('canvas')
  canvas.width = 850
  canvas.height = 500
  const paint = canvas.getContext('2d')
  if (!paint) return ''
  const colour = (name: string) =>
    getComputedStyle(document.documentElement).getPropertyValue(`--qu-${name}`)
  paint.fillStyle = colour('honey-tint')
  paint.fillRect(0, 0, 850, 500)
  const rings = ['teal', 'sage', 'honey', 'error']
  rings.forEach((name, index) => {
    paint.strokeStyle = colour(name)
    paint.lineWidth = 40
    paint.beginPath()
    paint.arc(190 + index * 155, 250, 90, 0, 2 * Math.PI)
    paint.stroke()
  })
  return canvas.toDataURL()
}

/** A picture and two voice messages, made on the page: no file of the client is a photo or a voice. */
export function sampleMedia() {
  return {
    picture: picture(),
    voice: URL.createObjectURL(voiceNote(3, 160)),
    otherVoice: URL.createObjectURL(voiceNote(12, 220)),
  }
}
