import { type ReactNode, useId } from 'react'
import { useTranslation } from 'react-i18next'
import type { PersonMatch } from '#realtime/people/people-directory.ts'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { SearchInput } from '#ui/controls/SearchInput.tsx'
import { PersonResult } from './PersonResult.tsx'
import type { PeopleSearch } from './use-people-search.ts'

interface PeopleSearchFieldProps {
  search: PeopleSearch
  onPick: (person: PersonMatch) => void
  label: string
  /** Leaves the label to screen readers, where a heading says the same. */
  hidesLabel?: boolean
  placeholder: string
  hint?: string
  noOneFound: string
  searchFailed?: string
  disabled?: boolean
  /** The picked person, while what that has started still runs. */
  busyUserId?: string | null
  trailing?: (person: PersonMatch) => ReactNode
  /** How high the results may grow. */
  resultsClass: string
}

/** Finds people by what they are called, to pick one. */
export function PeopleSearchField(props: PeopleSearchFieldProps) {
  const { search, onPick, label, hidesLabel, placeholder, hint, disabled = false } = props
  const { busyUserId = null, trailing, resultsClass } = props
  const { t } = useTranslation()
  const { searchFailed = t('states.searchFailed') } = props
  const id = useId()
  const { results, isSearching, searched, failed } = search
  return (
    <div>
      <FieldLabel htmlFor={id} className={hidesLabel ? 'sr-only' : 'mb-1.5 block'}>
        {label}
      </FieldLabel>
      <SearchInput
        id={id}
        aria-describedby={hint && `${id}-hint`}
        autoCorrect="off"
        autoCapitalize="none"
        spellCheck={false}
        disabled={disabled}
        placeholder={placeholder}
        value={search.query}
        onChange={search.setQuery}
        clearLabel={t('actions.clearSearch')}
        isSearching={isSearching}
      />
      {hint && (
        <FieldHint id={`${id}-hint`} className="mt-1.5">
          {hint}
        </FieldHint>
      )}
      {results.length > 0 && (
        <div
          className={`mt-3 divide-y divide-hairline overflow-y-auto overscroll-contain rounded-field border border-hairline ${resultsClass}`}
        >
          {results.map((person) => (
            <PersonResult
              key={person.uid}
              match={person}
              onPick={onPick}
              busy={person.uid === busyUserId}
              disabled={disabled || busyUserId !== null}
              trailing={trailing?.(person)}
            />
          ))}
        </div>
      )}
      <p role="status" className="text-small text-text-secondary">
        {searched && !isSearching && results.length === 0 && (
          <span className="block pt-3">{failed ? searchFailed : props.noOneFound}</span>
        )}
      </p>
    </div>
  )
}
