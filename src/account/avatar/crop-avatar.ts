import { encodePicture, withPicture } from '#uploads/pictures/picture.ts'
import { withoutPosition } from '#uploads/pictures/public-picture.ts'

const AVATAR_SIZE_PX = 512
const AVATAR_JPEG_QUALITY = 0.85
const JPEG = 'image/jpeg'

/** The middle square of a picture, small enough for a profile photo; all of it if it cannot be cut. */
export async function cropAvatar(file: File): Promise<File> {
  const blob = await withPicture(file, async (picture) => {
    if (!picture) return null
    const { width, height } = picture
    const side = Math.min(width, height)
    const edge = Math.min(side, AVATAR_SIZE_PX)
    const middle = {
      left: (width - side) / 2,
      top: (height - side) / 2,
      width: side,
      height: side,
    }
    const size = { width: edge, height: edge }
    return encodePicture(picture, middle, size, JPEG, AVATAR_JPEG_QUALITY)
  }).catch(() => null)
  return blob ? new File([blob], 'avatar.jpg', { type: JPEG }) : withoutPosition(file)
}
