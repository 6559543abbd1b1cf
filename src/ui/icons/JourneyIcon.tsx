import type { LucideProps } from 'lucide-react'

/** The sign of the child's journey, in the same line as the icon set draws. */
export function JourneyIcon({ size = 24, strokeWidth = 1.9, ...rest }: Omit<LucideProps, 'ref'>) {
  return (
    <svg
      viewBox="0 0 24 24"
      width={size}
      height={size}
      fill="none"
      stroke="currentColor"
      strokeWidth={strokeWidth}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
      {...rest}
    >
      <path d="M5 20V7a3 3 0 0 1 3-3h8a3 3 0 0 1 3 3v13l-7-3.2z" />
    </svg>
  )
}
