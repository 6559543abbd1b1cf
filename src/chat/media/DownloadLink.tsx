/*
 * Draws a link that saves a file under a given name. It keeps no state and translates nothing, so
 * the caller must bring a ready address and label.
 */
import { Download } from 'lucide-react'
import { mergeClassNames } from '#ui/class-names.ts'

interface DownloadLinkProps {
  address: string
  /** What the file is saved as. */
  name: string
  label: string
  /**
   * Shown on hover; without it the link has no tooltip.
   */
  title?: string
  className?: string
}

export function DownloadLink({ address, name, label, title, className }: DownloadLinkProps) {
  return (
    <a
      href={address}
      download={name}
      target="_blank"
      rel="noopener noreferrer"
      title={title}
      className={mergeClassNames(
        'qu-hit inline-flex w-fit items-center gap-1 text-caption font-semibold leading-6 text-teal',
        className,
      )}
    >
      <Download aria-hidden="true" size={16} strokeWidth={2} />
      {label}
    </a>
  )
}
