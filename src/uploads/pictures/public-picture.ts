import { FileTypeNotAllowedError } from '../failures/upload-errors.ts'
import { withoutJpegMetadata } from './jpeg-metadata.ts'
import { type Area, encodePicture, type Picture, withPicture } from './picture.ts'

/** Well within what a phone's canvas holds, and a few megabytes at most. */
const LONGEST_SIDE_PX = 2560
const QUALITY = 0.9

function drawAnew(file: File): Promise<Blob | null> {
  return withPicture(file, async (picture) => {
    if (!picture) return null
    const { width, height } = picture
    const scale = Math.min(1, LONGEST_SIDE_PX / Math.max(width, height))
    const size = { width: Math.ceil(width * scale), height: Math.ceil(height * scale) }
    return encodePicture(picture, { left: 0, top: 0, width, height }, size, 'image/jpeg', QUALITY)
  })
}

const isGif = (bytes: Uint8Array) => String.fromCharCode(...bytes.subarray(0, 4)) === 'GIF8'

/** A photo for strangers to see, without where it was taken. Refuses what is no picture here. */
export async function withoutPosition(file: File): Promise<File> {
  const bytes = new Uint8Array(await file.arrayBuffer())
  // No camera writes a GIF, and drawn anew it would stop moving.
  if (isGif(bytes)) return new File([bytes], 'photo.gif', { type: 'image/gif' })
  const jpeg = withoutJpegMetadata(bytes) ?? (await drawAnew(file))
  if (!jpeg) throw new FileTypeNotAllowedError()
  // Whoever fetches the photo is told its name, which may be that of the street.
  return new File([jpeg], 'photo.jpg', { type: jpeg.type })
}

interface Cut {
  /** The square to show, in pixels of the picture. */
  areaOf(picture: Picture): Area
  longestSide: number
  quality: number
  name: string
}

/** A square of a photo, for strangers to see. One that cannot be cut is sent whole, or refused. */
export async function cutSquare(file: File, cut: Cut): Promise<File> {
  const type = 'image/jpeg'
  const blob = await withPicture(file, async (picture) => {
    if (!picture) return null
    const area = cut.areaOf(picture)
    const side = Math.min(area.width, cut.longestSide)
    return encodePicture(picture, area, { width: side, height: side }, type, cut.quality)
  }).catch(() => null)
  return blob ? new File([blob], cut.name, { type }) : withoutPosition(file)
}
