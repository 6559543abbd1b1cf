import { LoaderCircle } from 'lucide-react'
import { mergeClassNames } from '../class-names.ts'

interface SpinnerProps {
  /** Said to who does not see it; leave it out beside a text that says the same. */
  label?: string
  size?: number
  className?: string
}

export function Spinner({ label, size = 20, className }: SpinnerProps) {
  const icon = (
    <LoaderCircle
      aria-hidden="true"
      size={size}
      className={mergeClassNames('flex-none animate-spin', className)}
    />
  )
  if (!label) return icon
  return (
    <span role="status" aria-label={label}>
      {icon}
    </span>
  )
}
