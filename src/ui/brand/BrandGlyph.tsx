/** The mark alone, in the current colour, for a drawing that is 1000 units wide and high. */
export function BrandGlyph() {
  return (
    <g>
      <g fill="currentColor">
        <circle cx="500" cy="289" r="75.5" />
        <circle cx="292" cy="673" r="75.5" />
        <circle cx="708" cy="673" r="75.5" />
      </g>
      <path
        d="M236 372C330 400 440 450 500 560C560 450 670 400 764 372M500 560V800"
        fill="none"
        stroke="currentColor"
        strokeWidth="90"
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </g>
  )
}
