/*
 * Draws a row of filter chips as tab triggers, one for each entry of `searchResultFilters`. It
 * keeps no state and handles no press itself; the choice is up to the surrounding `Tabs`.
 */
import { useTranslation } from 'react-i18next'
import { TabsList, TabsTrigger } from '#ui/controls/Tabs.tsx'
import { searchResultFilters } from './search-matches.ts'

/** Chips that narrow what was found. They belong into `Tabs`, whose value is the filter. */
export function SearchFilters() {
  // `details` has to hold a text for the key of each filter, as well as `searchRow`, which names
  // the list for screen readers.
  const { t } = useTranslation('details')
  return (
    <TabsList
      aria-label={t('searchRow')}
      className="h-auto w-full flex-none gap-1.5 overflow-x-auto rounded-none border-0 bg-transparent px-4 py-1.5 shadow-none"
    >
      {searchResultFilters.map(({ filter, text }) => (
        <TabsTrigger
          key={filter}
          value={filter}
          className="min-h-8 flex-none border border-input-border bg-card px-2.5 data-[state=active]:border-sage-text data-[state=active]:bg-sage-tint data-[state=active]:text-sage-text data-[state=active]:shadow-none"
        >
          {t(text)}
        </TabsTrigger>
      ))}
    </TabsList>
  )
}
