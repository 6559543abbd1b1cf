import { useTranslation } from 'react-i18next'
import type { MessageMatch } from '#realtime/conversations/conversations-client.ts'
import { formatDayMonth, formatTime } from '#ui/time/format.ts'
import { searchSnippet } from './search-matches.ts'

interface SearchResultRowProps {
  match: MessageMatch
  query: string
  sender: string
  onPress: () => void
}

export function SearchResultRow({ match, query, sender, onPress }: SearchResultRowProps) {
  const { language } = useTranslation().i18n
  const { createdAt, body, fileName } = match
  const snippet = searchSnippet(body || fileName || '', query)
  return (
    <button
      type="button"
      onClick={onPress}
      className="block min-h-[3.75rem] w-full rounded-field px-2 py-2 text-start transition-colors duration-fast hover:bg-page"
    >
      <span className="flex items-baseline justify-between gap-3 text-caption">
        <bdi className="truncate font-semibold text-text-secondary">{sender}</bdi>
        <span className="flex-none text-micro text-text-muted">
          {formatDayMonth(createdAt, language)} · {formatTime(createdAt, language)}
        </span>
      </span>
      <span dir="auto" className="block truncate text-text">
        {snippet.before}
        {snippet.match && (
          // Without space or weight of its own, which would part Persian letters that join.
          <mark className="rounded-tail bg-honey-tint text-honey-deep">{snippet.match}</mark>
        )}
        {snippet.after}
      </span>
    </button>
  )
}
