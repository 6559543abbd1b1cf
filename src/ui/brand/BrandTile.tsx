/*
 * Puts the glyph, at full size, on a rounded square that BrandMark colours and frames.
 */
import { BrandGlyph } from './BrandGlyph.tsx'
import { BrandMark, type BrandMarkProps } from './BrandMark.tsx'

export function BrandTile(props: BrandMarkProps) {
  return (
    <BrandMark {...props} ground={<rect width="1000" height="1000" rx="148" />}>
      <BrandGlyph />
    </BrandMark>
  )
}
