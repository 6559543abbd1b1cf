import { atMost } from '../at-most.ts'

/** A decoded picture, upright as its orientation tag says. */
export interface Picture {
  source: CanvasImageSource
  width: number
  height: number
  release(): void
}

export interface Area {
  left: number
  top: number
  width: number
  height: number
}

async function decodeAsBitmap(file: Blob): Promise<Picture | null> {
  try {
    const source = await createImageBitmap(file, { imageOrientation: 'from-image' })
    return { source, width: source.width, height: source.height, release: () => source.close() }
  } catch {
    // Older engines refuse the option; others cannot read every format this way.
    return null
  }
}

async function decodeAsElement(file: Blob): Promise<Picture | null> {
  const source = new Image()
  const address = URL.createObjectURL(file)
  source.src = address
  try {
    await source.decode()
    return { source, width: source.naturalWidth, height: source.naturalHeight, release: () => {} }
  } catch {
    return null
  } finally {
    URL.revokeObjectURL(address)
  }
}

/** A photo takes some fifty megabytes once it is decoded: ten at once, and a phone ends the page. */
const fewAtATime = atMost(2)

/** Decodes a file for as long as it is worked with; null is one that this browser cannot show. */
export function withPicture<Result>(
  file: Blob,
  work: (picture: Picture | null) => Promise<Result>,
): Promise<Result> {
  return fewAtATime(async () => {
    const picture = (await decodeAsBitmap(file)) ?? (await decodeAsElement(file))
    try {
      return await work(picture && picture.width > 0 && picture.height > 0 ? picture : null)
    } finally {
      picture?.release()
    }
  })
}

/** Draws an area of the picture in a new size, and encodes it. Null when the browser can't. */
export async function encodePicture(
  { source }: Picture,
  area: Area,
  size: { width: number; height: number },
  type: string,
  quality: number,
): Promise<Blob | null> {
  const canvas = document.createElement('canvas')
  canvas.width = size.width
  canvas.height = size.height
  const context = canvas.getContext('2d')
  if (!context) return null
  if (type === 'image/jpeg') {
    // A JPEG knows no transparency: what is clear would turn black.
    context.fillStyle = 'white'
    context.fillRect(0, 0, size.width, size.height)
  }
  context.imageSmoothingQuality = 'high'
  const { left, top, width, height } = area
  context.drawImage(source, left, top, width, height, 0, 0, size.width, size.height)
  return new Promise((resolve) => canvas.toBlob(resolve, type, quality))
}
