import { Link2 } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { formatDayMonth } from '#ui/time/format.ts'
import type { SharedMediaItem } from './shared-media.ts'

export function LinkRow({ item, sender }: { item: SharedMediaItem; sender: string }) {
  const { language } = useTranslation().i18n
  return (
    <a
      href={item.url ?? undefined}
      target="_blank"
      rel="noopener noreferrer nofollow"
      className="flex min-h-[3.75rem] items-center gap-3 px-3 py-2 -outline-offset-2 transition-colors duration-fast hover:bg-page"
    >
      <span
        aria-hidden="true"
        className="grid size-10 flex-none place-items-center rounded-sm bg-info-tint text-teal"
      >
        <Link2 size={20} />
      </span>
      <span className="min-w-0 flex-1">
        <bdi dir="ltr" className="block truncate text-small font-semibold text-teal rtl:text-right">
          {item.url}
        </bdi>
        <span className="block truncate text-caption text-text-muted">
          <bdi>{sender}</bdi> · {formatDayMonth(item.createdAt, language)}
        </span>
      </span>
    </a>
  )
}
