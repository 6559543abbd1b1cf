import { readTiff } from './tiff.ts'

const POSITION_TAG = 0x8825
/** The bytes of one value, by the type of its entry. */
const BYTES_OF_VALUE = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8]
const EXIF = [...'Exif\0\0'].map((letter) => letter.charCodeAt(0))

function blankIn(tiff: Uint8Array<ArrayBuffer>): boolean {
  const { word, long, entriesAt } = readTiff(tiff)
  const pointer = entriesAt(long(4)).find((entry) => word(entry) === POSITION_TAG)
  if (!pointer) return false
  const directory = long(pointer + 8)
  const entries = entriesAt(directory)
  for (const entry of entries) {
    const size = (BYTES_OF_VALUE[word(entry + 2)] ?? 0) * long(entry + 4)
    // A smaller value stands in the entry itself.
    if (size > 4) tiff.fill(0, long(entry + 8), long(entry + 8) + size)
  }
  tiff.fill(0, directory, directory + 2 + entries.length * 12)
  return true
}

/**
 * Overwrites where a photo was taken, in a file whose other parts must stay where they are. Tells
 * whether it has found that.
 */
export function blankPosition(bytes: Uint8Array<ArrayBuffer>): boolean {
  let isFound = false
  for (let at = bytes.indexOf(EXIF[0] ?? 0); at >= 0; at = bytes.indexOf(EXIF[0] ?? 0, at + 1)) {
    if (!EXIF.every((letter, index) => bytes[at + index] === letter)) continue
    try {
      isFound = blankIn(bytes.subarray(at + EXIF.length)) || isFound
    } catch {
      // It was only the name of a part, and no notes follow it.
    }
  }
  return isFound
}
