export const PLACE = '35.7219N 51.3347E'

const length = String.fromCharCode(PLACE.length + 2)
const parts = ['\xff\xd8', `\xff\xfe\0${length}${PLACE}`, '\xff\xda\0\x02pixels', '\xff\xd9']
const bytes = Uint8Array.from(parts.join(''), (letter) => letter.charCodeAt(0))

/** A JPEG that says where it was taken, both in its name and inside. Nothing can decode it. */
export const tellingPhoto = new File([bytes], `${PLACE}.jpg`, { type: 'image/jpeg' })
