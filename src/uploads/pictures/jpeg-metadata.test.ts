/*
 * Builds tiny JPEGs as hex strings, runs them through `withoutJpegMetadata`, and compares the
 * whole result, so that a single byte too many or too few fails. The cases cover what is dropped,
 * what has to stay for decoding, and which input gives null.
 */
import { expect, it } from 'vitest'
import { withoutJpegMetadata } from './jpeg-metadata.ts'

const hex = (text: string) => Buffer.from(text).toString('hex')
/**
 * The length counts its own two bytes but not the marker: content `0001` is 2 bytes, so the
 * segment reads `ffdb00040001`.
 */
const segment = (marker: string, content: string) =>
  `ff${marker}${(content.length / 2 + 2).toString(16).padStart(4, '0')}${content}`
const jpeg = (...parts: string[]) => `ffd8${parts.join('')}ffd9`
const exif = (tiff: string) => segment('e1', hex('Exif\0\0') + tiff.replaceAll(' ', ''))

const PLACE = hex('35.7219N 51.3347E')
const COLOURS = ['e0', 'e2', 'ee']
  .map((marker, index) => segment(marker, hex(['JFIF\0', 'ICC_PROFILE\0', 'Adobe'][index] ?? '')))
  .join('')
const TABLE = segment('db', '0001')
/**
 * The pixels hold `ff00` and the restart marker `ffd0` on purpose: neither may be taken for the
 * end of the scan.
 */
const SCAN = `${segment('da', '01')}12ff0034ffd056`
/**
 * Orientation 6 in the exact layout that `orientationSegment` writes, big-endian whatever the
 * source was.
 */
const TURNED = exif('4d4d002a00000008 0001 011200030000000100060000 00000000')

async function cleaned(file: string) {
  const blob = withoutJpegMetadata(Uint8Array.from(Buffer.from(file, 'hex')))
  return blob && Buffer.from(await blob.arrayBuffer()).toString('hex')
}

it.each([
  [
    'big-endian Exif',
    exif(`4d4d002a00000008 0002 882500040000000100000026 011200030000000100060000 ${PLACE}`),
    TURNED,
  ],
  ['little-endian Exif', exif(`49492a0008000000 0100 120103000100000006000000 ${PLACE}`), TURNED],
  ['Exif that points outside itself', exif(`4d4d002a7fffffff ${PLACE}`), ''],
  ['XMP', segment('e1', hex('http://ns.adobe.com/xap/1.0/\0') + PLACE), ''],
  ['a thumbnail', segment('e0', hex('JFXX\0') + jpeg(PLACE)), ''],
  ['a comment after padding', `ffff${segment('fe', PLACE)}`, ''],
])('of %s only the way up is left', async (_name, metadata, left) => {
  // `left` is expected in the very place of the metadata, between the colour segments and the
  // table.
  expect(await cleaned(jpeg(COLOURS, metadata, TABLE, SCAN))).toBe(jpeg(COLOURS, left, TABLE, SCAN))
})

it('drops what stands between two scans, and behind the end', async () => {
  const second = jpeg(segment('fe', PLACE), SCAN)
  // The table between the scans stays, as the second scan may need it. Reading stops at the first
  // end marker, so `second` is not even parsed.
  expect(await cleaned(jpeg(SCAN, segment('ed', PLACE), TABLE, SCAN) + second)).toBe(
    jpeg(SCAN, TABLE, SCAN),
  )
})

it.each([
  ['another format', hex('GIF89a')],
  ['a file that breaks off', `ffd8${TABLE}${SCAN}`],
  ['a length that is wrong', jpeg(`ffe10004${PLACE}`, SCAN)],
  ['a file without pixels', jpeg(TABLE)],
])('does not vouch for %s', async (_name, file) => {
  // With length 4 the wrong segment covers two bytes of PLACE; the next byte is not `ff`, so the
  // walk ends in null.
  expect(await cleaned(file)).toBeNull()
})
