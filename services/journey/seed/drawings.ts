import { crc32, deflateSync } from 'node:zlib'
import { storeFile } from '../../attachments/store-file.ts'
import type { Ground } from '../../ground/ground.ts'

const SIDE = 480

/** A colour, the centre and the radius, in hundredths of the side. Later discs cover earlier ones. */
type Disc = [colour: string, x: number, y: number, radius: number]

const FACE: Disc[] = [
  ['f6dfc4', 50, 50, 100],
  ['3f8f86', 50, 108, 38],
  ['4a3228', 24, 34, 11],
  ['4a3228', 76, 34, 11],
  ['4a3228', 50, 43, 27],
  ['efbd98', 50, 52, 22],
  ['b9574b', 50, 60, 7],
  ['efbd98', 50, 56, 8],
  ['4a3228', 41, 50, 2.2],
  ['4a3228', 59, 50, 2.2],
]

const HILLS: Disc[] = [
  ['cfe6f2', 50, 50, 100],
  ['f5c454', 72, 26, 12],
  ['9cc58a', 85, 118, 60],
  ['6fa878', 15, 125, 65],
]

const RINGS: Disc[] = [
  ['f3ece0', 50, 50, 100],
  ['d9705c', 50, 50, 38],
  ['f5c454', 50, 50, 29],
  ['3f8f86', 50, 50, 20],
  ['f3ece0', 50, 50, 10],
]

function chunk(type: string, data: Buffer): Buffer {
  const whole = Buffer.concat([Buffer.alloc(4), Buffer.from(type), data, Buffer.alloc(4)])
  whole.writeUInt32BE(data.length)
  whole.writeUInt32BE(crc32(whole.subarray(4, -4)), whole.length - 4)
  return whole
}

/** A PNG with a palette, in which each disc has one entry. */
function png(discs: Disc[]): Buffer {
  const unit = SIDE / 100
  const rows = Array.from({ length: SIDE }, (_, y) => {
    // The first byte of a row says that it is not filtered.
    const row = Buffer.alloc(1 + SIDE)
    const edge = (x: number) => 1 + Math.round(Math.min(Math.max(x * unit, 0), SIDE))
    for (const [index, [, centreX, centreY, radius]] of discs.entries()) {
      const half = Math.sqrt(radius ** 2 - (y / unit - centreY) ** 2)
      if (half > 0) row.fill(index, edge(centreX - half), edge(centreX + half))
    }
    return row
  })
  const header = Buffer.from([0, 0, 0, 0, 0, 0, 0, 0, 8, 3, 0, 0, 0])
  header.writeUInt32BE(SIDE, 0)
  header.writeUInt32BE(SIDE, 4)
  return Buffer.concat([
    Buffer.from('89504e470d0a1a0a', 'hex'),
    chunk('IHDR', header),
    chunk('PLTE', Buffer.from(discs.map(([colour]) => colour).join(''), 'hex')),
    chunk('IDAT', deflateSync(Buffer.concat(rows))),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

/** They stand in for photos: no real child is shown here. */
export const DRAWINGS = [png(FACE), png(HILLS), png(RINGS)] as const

/** Stores one of the drawings as if a guardian had uploaded it; the result is its reference. */
export function storeDrawing(ground: Ground, uid: string, personId: string, index: number): string {
  const bytes = DRAWINGS[index % DRAWINGS.length] ?? DRAWINGS[0]
  const file = { bytes, kind: 'image', mime: 'image/png', name: 'photo.png' }
  return storeFile(ground, uid, `journey:${personId}`, file)
}
