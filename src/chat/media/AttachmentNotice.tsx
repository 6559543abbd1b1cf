/*
 * Draws a centred box with an icon, a title and perhaps a smaller second line, in place of an
 * attachment. It holds no state: the caller gives the words and, through `className` and `style`,
 * the size.
 */
import { File, ImageOff, Video } from 'lucide-react'
import type { CSSProperties } from 'react'
import { mergeClassNames } from '#ui/class-names.ts'

const ICONS = { video: Video, image: ImageOff }

interface AttachmentNoticeProps {
  kind: string
  title: string
  detail?: string
  className?: string
  style?: CSSProperties
}

/** Stands where an attachment will be, or would have been. */
export function AttachmentNotice({ kind, title, detail, className, style }: AttachmentNoticeProps) {
  // A kind such as 'file' has no entry in `ICONS`, which the cast hides from the type checker;
  // `??` then gives the general icon.
  const Icon = ICONS[kind as keyof typeof ICONS] ?? File
  return (
    <div
      style={style}
      className={mergeClassNames(
        'flex max-w-full flex-col items-center justify-center gap-1 rounded-sm bg-cream-warm p-3 text-center text-small text-text-secondary',
        className,
      )}
    >
      <Icon aria-hidden="true" size={24} className="text-text-muted" />
      <span>{title}</span>
      {detail && <span className="text-caption text-text-muted">{detail}</span>}
    </div>
  )
}
