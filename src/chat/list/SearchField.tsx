/*
 * Draws a search input whose text belongs to the caller: typing and clearing both go out through
 * onChange and come back as the query.
 */
import { Search, X } from 'lucide-react'
import { useRef } from 'react'
import { useTranslation } from 'react-i18next'

interface SearchFieldProps {
  query: string
  onChange: (query: string) => void
}

export function SearchField({ query, onChange }: SearchFieldProps) {
  const { t } = useTranslation('auth')
  const field = useRef<HTMLInputElement>(null)
  const clear = () => {
    // The field keeps no text itself, so the old words stay until the caller passes an empty query
    // back.
    onChange('')
    // The button that had the focus is gone with the text.
    field.current?.focus()
  }
  // The clear button depends on the trimmed text: two spaces leave it hidden although the field is
  // not empty, and "a " shows it.
  return (
    <div className="mx-4 mb-3 flex min-h-tap flex-none items-center gap-2 rounded-pill border border-input-border bg-card ps-3.5 text-text-muted focus-within:border-teal-bright">
      <Search aria-hidden="true" size={20} className="flex-none" />
      <input
        ref={field}
        type="text"
        enterKeyHint="search"
        autoComplete="off"
        value={query}
        placeholder={t('sidebar.searchPlaceholder')}
        aria-label={t('sidebar.searchAria')}
        onChange={(event) => onChange(event.target.value)}
        className="min-w-0 flex-1 bg-transparent pe-3.5 text-body leading-tight text-text placeholder:text-text-faint placeholder:opacity-100 focus:outline-none"
      />
      {query.trim() && (
        <button
          type="button"
          aria-label={t('sidebar.clearSearchAria')}
          onClick={clear}
          className="-my-px grid size-tap flex-none place-items-center rounded-pill hover:text-heading"
        >
          <X aria-hidden="true" size={18} />
        </button>
      )}
    </div>
  )
}
