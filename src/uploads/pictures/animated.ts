/** Where a PNG says that it moves, it says so near its beginning. */
const HEAD_BYTES = 64 * 1024
const WEBP_ANIMATION_FLAG = 2

/** Whether a picture moves: drawn anew, only its first frame would be left. */
export async function isAnimated(file: Blob): Promise<boolean> {
  if (file.type === 'image/gif') return true
  const head = new DataView(await file.slice(0, HEAD_BYTES).arrayBuffer())
  const nameAt = (offset: number) =>
    offset + 4 <= head.byteLength
      ? String.fromCharCode(...new Uint8Array(head.buffer, offset, 4))
      : ''

  if (nameAt(0) === 'RIFF' && nameAt(12) === 'VP8X' && head.byteLength > 20) {
    return (head.getUint8(20) & WEBP_ANIMATION_FLAG) !== 0
  }
  if (nameAt(4) === 'ftyp') return nameAt(8) === 'avis'
  if (nameAt(0) !== '\x89PNG') return false
  // After the signature come blocks: length, name, content, checksum.
  for (let offset = 8; nameAt(offset + 4); offset += head.getUint32(offset) + 12) {
    if (nameAt(offset + 4) === 'acTL') return true
    if (nameAt(offset + 4) === 'IDAT') return false
  }
  return false
}
