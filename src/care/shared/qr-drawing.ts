import { encode } from 'uqr'

/** The light margin, in modules, by which a camera finds the code. */
const CARE_QR_BORDER = 4

export interface QrDrawing {
  /** In modules, the border included. */
  side: number
  /** Of all dark modules; those next to each other in a row are one bar. */
  path: string
}

export function drawQr(text: string): QrDrawing {
  const { size, data } = encode(text, { ecc: 'M', border: CARE_QR_BORDER })
  const bars = data.flatMap((row, y) =>
    [...row.map(Number).join('').matchAll(/1+/g)].map(
      ({ index, 0: { length } }) => `M${index} ${y}h${length}v1h-${length}z`,
    ),
  )
  return { side: size, path: bars.join('') }
}
