/*
 * Turns a picked file into what is uploaded. A still picture that the browser can decode is scaled
 * and encoded anew if it is large, and gets a thumbnail if it is bigger than one. If the original
 * file is kept, its bytes go through `withoutNotes` instead. Which way was taken is told by object
 * identity, so helpers must hand back the same `file` when they keep it.
 */
import { isAnimated } from './animated.ts'
import { blankPosition } from './blank-position.ts'
import { withoutJpegMetadata } from './jpeg-metadata.ts'
import { encodePicture, type Picture, withPicture } from './picture.ts'

const LONGEST_SIDE_PX = 1600
/** A larger file is encoded anew, however small the picture. */
const LARGE_FILE_BYTES = 200 * 1024
const QUALITY = 0.82
const THUMBNAIL_SIDE_PX = 480
const THUMBNAIL_QUALITY = 0.72

export interface PreparedImage {
  file: File
  /**
   * Absent when the longer side is at most 480 pixels, or when nothing could be encoded.
   */
  thumbnail?: File
  /** Of `file`; absent when it could not be decoded. */
  width?: number
  height?: number
}

let format: { type: string; extension: string } | undefined

function outputFormat() {
  // A browser that cannot write WebP answers with a PNG address, so the prefix tells. The answer
  // is kept for later pictures.
  format ??= document.createElement('canvas').toDataURL('image/webp').startsWith('data:image/webp')
    ? { type: 'image/webp', extension: 'webp' }
    : { type: 'image/jpeg', extension: 'jpg' }
  return format
}

async function shrink(picture: Picture, longestSide: number, quality: number, name: string) {
  const { width, height } = picture
  // Capped at 1, so nothing is enlarged: 4000 × 3000 with a limit of 1600 gives 0.4, hence 1600 ×
  // 1200. In a very thin picture the short side could round to 0, which the lower bound of 1
  // prevents.
  const scale = Math.min(1, longestSide / Math.max(width, height))
  const size = {
    width: Math.max(1, Math.round(width * scale)),
    height: Math.max(1, Math.round(height * scale)),
  }
  const { type, extension } = outputFormat()
  const blob = await encodePicture(picture, { left: 0, top: 0, width, height }, size, type, quality)
  return blob && { file: new File([blob], `${name}.${extension}`, { type }), ...size }
}

async function prepare(file: File, picture: Picture): Promise<PreparedImage> {
  // "a.b.jpg" becomes "a.b"; ".jpg" would leave nothing and becomes "image".
  const name = file.name.replace(/\.[^.]*$/, '') || 'image'
  const { width, height } = picture
  const longerSide = Math.max(width, height)
  const large = longerSide > LONGEST_SIDE_PX || file.size > LARGE_FILE_BYTES
  const smaller = large ? await shrink(picture, LONGEST_SIDE_PX, QUALITY, name) : null
  const thumbnail =
    longerSide > THUMBNAIL_SIDE_PX
      ? await shrink(picture, THUMBNAIL_SIDE_PX, THUMBNAIL_QUALITY, `${name}-thumb`)
      : null
  // Encoding anew can make a file bigger; then the original stays, with its own measurements.
  return {
    ...(smaller && smaller.file.size < file.size ? smaller : { file, width, height }),
    thumbnail: thumbnail?.file,
  }
}

async function prepareIfPossible(file: File): Promise<PreparedImage> {
  try {
    if (!file.type.startsWith('image/') || (await isAnimated(file))) return { file }
    // The `await` matters: without it a rejection would pass by the `catch` below.
    return await withPicture(file, async (picture) => (picture ? prepare(file, picture) : { file }))
  } catch {
    return { file }
  }
}

/** The same photo, but for what its camera has written into it: where it was taken, above all. */
async function withoutNotes(file: File): Promise<File> {
  const bytes = new Uint8Array(await file.arrayBuffer())
  const jpeg = withoutJpegMetadata(bytes)
  if (jpeg) return new File([jpeg], file.name, { type: jpeg.type })
  // `blankPosition` changes `bytes` in place, so a new file is made from them only if it found
  // something.
  return blankPosition(bytes) ? new File([bytes], file.name, { type: file.type }) : file
}

/** Makes a picture small enough to travel. What cannot be made smaller goes with the pixels that it has. */
export async function prepareImageForUpload(file: File): Promise<PreparedImage> {
  const prepared = await prepareIfPossible(file)
  // A different file was drawn on a canvas, which passes on pixels and no camera notes.
  if (prepared.file !== file) return prepared
  return { ...prepared, file: await withoutNotes(file).catch(() => file) }
}
