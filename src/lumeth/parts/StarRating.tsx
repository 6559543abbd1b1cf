/*
 * Shows a rating out of five, or asks for one when `onChange` is given. The input is a row of
 * buttons, the display a single labelled picture. Both draw OneStar, which is hidden from screen
 * readers, so the label around it has to carry the meaning.
 */
import { Star } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { localizeDigits } from '#ui/time/format.ts'
import { formatDecimal } from '../rules/labels.ts'

const STARS = [1, 2, 3, 4, 5]

interface StarRatingProps {
  value: number
  /** Makes it an input. */
  onChange?: (value: number) => void
  /** The size of a star that is only shown. */
  size?: number
}

export function StarRating({ value, onChange, size = 20 }: StarRatingProps) {
  const { t, i18n } = useTranslation('lumeth')
  if (onChange) {
    return (
      <fieldset aria-label={t('care.stars')} className="flex">
        {STARS.map((n) => (
          <button
            key={n}
            type="button"
            aria-label={t('care.starN', { count: n, n: localizeDigits(n, i18n.language) })}
            aria-pressed={n === value}
            onClick={() => onChange(n)}
            className="grid size-11 place-items-center rounded-pill"
          >
            <OneStar isFilled={n <= value} size={28} />
          </button>
        ))}
      </fieldset>
    )
  }
  // NaN fails this test just as zero does, so a missing rating shows nothing instead of five empty
  // stars.
  if (!(value > 0)) return null
  // The label gets the exact value while the stars are rounded: 4.4 fills four, 4.5 fills five.
  return (
    <span
      role="img"
      aria-label={t('hostPage.stars', { n: formatDecimal(value, i18n.language) })}
      className="inline-flex gap-0.5"
    >
      {STARS.map((n) => (
        <OneStar key={n} isFilled={n <= Math.round(value)} size={size} />
      ))}
    </span>
  )
}

export function OneStar({ isFilled, size }: { isFilled: boolean; size: number }) {
  return (
    <Star
      aria-hidden="true"
      size={size}
      className={isFilled ? 'fill-honey text-honey' : 'text-input-border'}
    />
  )
}
