import { cutSquare } from '#uploads/pictures/public-picture.ts'

const AVATAR_SIZE_PX = 512
const AVATAR_JPEG_QUALITY = 0.85

/** The middle square of a picture, small enough for a profile photo. */
export const cropAvatar = (file: File): Promise<File> =>
  cutSquare(file, {
    areaOf({ width, height }) {
      const side = Math.min(width, height)
      return { left: (width - side) / 2, top: (height - side) / 2, width: side, height: side }
    },
    longestSide: AVATAR_SIZE_PX,
    quality: AVATAR_JPEG_QUALITY,
    name: 'avatar.jpg',
  })
