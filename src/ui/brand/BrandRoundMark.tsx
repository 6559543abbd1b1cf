/*
 * Puts the brand glyph on a full disc through BrandMark.
 */
import { BrandGlyph } from './BrandGlyph.tsx'
import { BrandMark, type BrandMarkProps } from './BrandMark.tsx'

/** The assistant's picture. */
export function BrandRoundMark(props: BrandMarkProps) {
  // The scaled glyph stays centred: 500 × .9364 + 31.8 = 500.
  return (
    <BrandMark {...props} ground={<circle cx="500" cy="500" r="500" />}>
      <g transform="translate(31.8 31.8) scale(.9364)">
        <BrandGlyph />
      </g>
    </BrandMark>
  )
}
