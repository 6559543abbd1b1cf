import { cutSquare, withoutPosition } from '#uploads/pictures/public-picture.ts'

const maxCropSide = 1600
const JPEG_QUALITY = 0.9

const clampUnit = (value: number) =>
  Number.isFinite(value) ? Math.min(1, Math.max(0, value)) : 0.5

/** The largest square, at a position from 0 to 1 along the longer side. */
export function cropSquare(width: number, height: number, position: number) {
  const side = Math.min(width, height)
  const offset = (length: number) => Math.round((length - side) * clampUnit(position))
  return { sx: offset(width), sy: offset(height), side }
}

/** A picture that covers a square can move along one axis only, so one value serves for both. */
export function cropObjectPosition(position: number): string {
  const percent = Math.round(clampUnit(position) * 100)
  return `${percent}% ${percent}%`
}

export const isImage = (file: File) => file.type.startsWith('image/')

/** A square of the photo, which other families may see. A GIF is sent whole: cut, it would stop moving. */
export async function cropSquarePhoto(file: File, position: number): Promise<File> {
  if (file.type === 'image/gif') return withoutPosition(file)
  return cutSquare(file, {
    areaOf({ width, height }) {
      const { sx, sy, side } = cropSquare(width, height, position)
      return { left: sx, top: sy, width: side, height: side }
    },
    longestSide: maxCropSide,
    quality: JPEG_QUALITY,
    name: 'photo.jpg',
  })
}
