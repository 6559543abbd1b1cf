import { Check } from 'lucide-react'
import { useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { fieldInputClass } from '#ui/controls/field-classes.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
  sheetBodyClass,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'
import { type Country, flagEmoji } from './countries.ts'
import { countryName } from './country-names.ts'
import { findCountries } from './country-search.ts'

interface CountrySheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  selectedCode: string | undefined
  onSelect: (country: Country) => void
  /** Rows show what to dial, and can be found by it. */
  withDial?: boolean
  title: string
  searchPlaceholder: string
  pinnedCodes?: readonly string[]
}

export function CountrySheet(props: CountrySheetProps) {
  const { open, onOpenChange, selectedCode, onSelect, withDial = false, pinnedCodes } = props
  const { t, i18n } = useTranslation('auth')
  const language = i18n.language === 'fa' ? 'fa' : 'en'
  const [text, setText] = useState('')
  const countries = useMemo(
    () => findCountries({ language, text, withDial, pinnedCodes }),
    [language, text, withDial, pinnedCodes],
  )

  function change(isOpen: boolean) {
    if (!isOpen) setText('')
    onOpenChange(isOpen)
  }

  return (
    <Sheet open={open} onOpenChange={change}>
      <SheetContent side="bottom" hideClose className={`${bottomSheetClass} h-[var(--qu-sheet-h)]`}>
        <SheetGrab />
        <SheetTitle className={sheetTitleClass}>{props.title}</SheetTitle>
        <SheetDescription className="sr-only">{props.searchPlaceholder}</SheetDescription>
        <input
          data-initial-focus
          type="search"
          enterKeyHint="search"
          value={text}
          onChange={(event) => setText(event.target.value)}
          placeholder={props.searchPlaceholder}
          aria-label={props.searchPlaceholder}
          className={`${fieldInputClass()} flex-none`}
        />
        <div className={`${sheetBodyClass} mt-3`}>
          {countries.length === 0 && (
            <p role="status" className="py-6 text-center text-text-muted">
              {t('countrySheet.noResults')}
            </p>
          )}
          {countries.length > 0 && (
            <ListGroup>
              {countries.map((country) => {
                const isSelected = country.code === selectedCode
                return (
                  <ListRow
                    key={country.code}
                    leading={flagEmoji(country.code)}
                    title={countryName(country, language)}
                    trailing={
                      <span className="flex items-center gap-3">
                        {withDial && <bdi dir="ltr">{country.dial}</bdi>}
                        {isSelected && (
                          <Check aria-hidden="true" size={20} className="text-sage-text" />
                        )}
                      </span>
                    }
                    chevron={false}
                    aria-current={isSelected || undefined}
                    className={isSelected ? 'bg-sage-tint' : ''}
                    onClick={() => {
                      onSelect(country)
                      change(false)
                    }}
                  />
                )
              })}
            </ListGroup>
          )}
        </div>
      </SheetContent>
    </Sheet>
  )
}
