/*
 * Wraps a group of samples in a section with a heading, using the title both as the heading and as
 * the accessible name of the section, so tests and screen readers can find it.
 */
import type { ReactNode } from 'react'
import { mergeClassNames } from '#ui/class-names.ts'

interface KitBlockProps {
  /** The names of the components, as they are in the code. */
  title: string
  /**
   * Merged after the default classes, for a block that needs other column spans than 6 and 4.
   */
  className?: string
  children: ReactNode
}

export function KitBlock({ title, className, children }: KitBlockProps) {
  return (
    <section
      aria-label={title}
      className={mergeClassNames(
        'min-w-0 border-t border-hairline pt-3 medium:col-span-6 wide:col-span-4',
        className,
      )}
    >
      <h2
        lang="en"
        dir="ltr"
        className="mb-4 text-caption font-semibold text-text-muted rtl:text-right"
      >
        {title}
      </h2>
      <div className="grid grid-cols-1 content-start gap-3">{children}</div>
    </section>
  )
}
