import { BrandGlyph } from './BrandGlyph.tsx'

interface BrandWordmarkProps {
  /** Sets the size, through the font size: the mark is as high as one em. */
  className?: string
}

/** The mark on its tile, and the name beside it. */
export function BrandWordmark({ className = '' }: BrandWordmarkProps) {
  return (
    <svg
      viewBox="0 0 1076.05 238.6"
      role="img"
      aria-label="Quorel"
      className={`aspect-[1076.05/238.6] h-[1em] ${className}`}
    >
      <rect width="238.6" height="238.6" rx="45.6" className="fill-brand" />
      <g transform="scale(.2386)" className="text-cream">
        <BrandGlyph />
      </g>
      <path
        d="M336.8 105.5a74.75 74.75 0 1 0 149.5 0a74.75 74.75 0 1 0 -149.5 0M433.9 136.9L488.5 190M535.8 80.8V138a42.25 42.25 0 0 0 84.5 0V80.8M668.8 130.5a49.75 49.75 0 1 0 99.5 0a49.75 49.75 0 1 0 -99.5 0M818.8 180.3V125.8a45 45 0 0 1 45 -45M905.3 130.5H1004.8A49.75 49.75 0 1 0 991.4 164.4M1055.3 26.8V180.3"
        className="fill-none stroke-brand"
        strokeWidth="25.5"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </svg>
  )
}
