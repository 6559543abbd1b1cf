import { Search, X } from 'lucide-react'
import { useRef } from 'react'
import { useTranslation } from 'react-i18next'

interface SearchBoxProps {
  query: string
  onChange: (query: string) => void
}

export function SearchBox({ query, onChange }: SearchBoxProps) {
  const { t } = useTranslation('details')
  const field = useRef<HTMLInputElement>(null)
  const clear = () => {
    onChange('')
    // The button that had the focus is gone with the text.
    field.current?.focus()
  }
  return (
    <div className="flex min-h-tap min-w-0 flex-1 items-center gap-2 rounded-pill border border-input-border bg-card ps-3.5 text-text-muted focus-within:border-teal-bright">
      <Search aria-hidden="true" size={20} className="flex-none" />
      <input
        ref={field}
        // biome-ignore lint/a11y/noAutofocus: whoever comes here wants to type.
        autoFocus
        data-initial-focus=""
        type="text"
        enterKeyHint="search"
        autoComplete="off"
        value={query}
        placeholder={t('searchPh')}
        aria-label={t('searchPh')}
        onChange={(event) => onChange(event.target.value)}
        className="min-w-0 flex-1 bg-transparent pe-3.5 text-body leading-tight text-text placeholder:text-text-faint placeholder:opacity-100 focus:outline-none"
      />
      {query && (
        <button
          type="button"
          aria-label={t('clearAria')}
          onClick={clear}
          className="-my-px grid size-tap flex-none place-items-center rounded-pill hover:text-heading"
        >
          <X aria-hidden="true" size={18} />
        </button>
      )}
    </div>
  )
}
