import { readTiff } from './tiff.ts'

const START_OF_IMAGE = 0xd8
const END_OF_IMAGE = 0xd9
const START_OF_SCAN = 0xda
const COMMENT = 0xfe
const APP0 = 0xe0
const APP1 = 0xe1
const ORIENTATION_TAG = 0x0112

/** The application segments without which colours would be wrong, by the name each begins with. */
const FOR_DECODING: Record<number, string> = {
  [APP0]: 'JFIF\0',
  [APP0 + 2]: 'ICC_PROFILE\0',
  [APP0 + 14]: 'Adobe',
}
const EXIF = 'Exif\0\0'

type Bytes = Uint8Array<ArrayBuffer>

/** A segment's name follows its marker and its length. */
const isNamed = (segment: Bytes, name: string) =>
  String.fromCharCode(...segment.subarray(4, 4 + name.length)) === name

function isMetadata(marker: number, segment: Bytes): boolean {
  if ((marker & 0xf0) !== APP0) return marker === COMMENT
  const name = FOR_DECODING[marker]
  return !(name && isNamed(segment, name))
}

/** 1 is upright, which is also how a browser shows a picture whose tag it cannot read. */
function orientationIn(exif: Bytes): number {
  try {
    const { word, long, entriesAt } = readTiff(exif.subarray(4 + EXIF.length))
    const entry = entriesAt(long(4)).find((at) => word(at) === ORIENTATION_TAG)
    if (entry) return word(entry + 8)
  } catch {
    // An offset has pointed outside the segment.
  }
  return 1
}

/** An Exif segment that says nothing but the orientation. */
function orientationSegment(orientation: number): Bytes {
  const name = [...EXIF].map((letter) => letter.charCodeAt(0))
  const header = [0x4d, 0x4d, 0, 42, 0, 0, 0, 8]
  const entry = [ORIENTATION_TAG >> 8, ORIENTATION_TAG & 0xff, 0, 3, 0, 0, 0, 1, 0, orientation]
  const content = [...name, ...header, 0, 1, ...entry, 0, 0, 0, 0, 0, 0]
  return Uint8Array.from([0xff, APP1, 0, content.length + 2, ...content])
}

/** Among the pixels 0xff is followed by 0 or by a restart marker; anything else ends them. */
function endOfScan(bytes: Bytes, from: number): number {
  for (let at = bytes.indexOf(0xff, from); at >= 0; at = bytes.indexOf(0xff, at + 1)) {
    const next = bytes[at + 1] ?? 0
    if (next !== 0 && (next & 0xf8) !== 0xd0) return at
  }
  return bytes.length
}

/**
 * The same pixels, the same way up, and nothing else. What follows the picture's end goes too: phones
 * put a second picture or a short film there, each with a position of its own.
 *
 * Null for what is not a whole JPEG.
 */
export function withoutJpegMetadata(bytes: Bytes): Blob | null {
  if (bytes[0] !== 0xff || bytes[1] !== START_OF_IMAGE) return null
  const kept = [bytes.subarray(0, 2)]
  let hasPixels = false
  let at = 2
  while (bytes[at] === 0xff) {
    const [, marker = 0, high = 0, low = 0] = bytes.subarray(at, at + 4)
    if (marker === END_OF_IMAGE) {
      kept.push(bytes.subarray(at, at + 2))
      return hasPixels ? new Blob(kept, { type: 'image/jpeg' }) : null
    }
    if (marker === 0xff) {
      // Padding may stand before any marker.
      at++
      continue
    }
    const afterHead = at + 2 + high * 256 + low
    const end = marker === START_OF_SCAN ? endOfScan(bytes, afterHead) : afterHead
    const segment = bytes.subarray(at, end)
    const orientation = marker === APP1 && isNamed(segment, EXIF) ? orientationIn(segment) : 1
    if (orientation > 1 && orientation <= 8) kept.push(orientationSegment(orientation))
    if (!isMetadata(marker, segment)) kept.push(segment)
    hasPixels ||= marker === START_OF_SCAN
    at = end
  }
  return null
}
