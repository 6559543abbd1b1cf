/** What a camera notes is kept as a TIFF: directories of entries, which point to each other. */
export function readTiff(bytes: Uint8Array<ArrayBuffer>) {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  const isLittleEndian = view.getUint16(0) === 0x4949
  const word = (at: number) => view.getUint16(at, isLittleEndian)
  const long = (at: number) => view.getUint32(at, isLittleEndian)
  return {
    word,
    long,
    /** Where each entry of a directory begins: with its tag, type, count, and its value or the way there. */
    entriesAt: (directory: number) =>
      Array.from({ length: word(directory) }, (_, index) => directory + 2 + index * 12),
  }
}
