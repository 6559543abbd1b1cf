import { ChevronLeft } from 'lucide-react'
import { type ComponentProps, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { IconButton } from './IconButton.tsx'

/** Leads back to where the person came from. */
export function BackButton({ onClick, ...rest }: Omit<ComponentProps<'button'>, 'children'>) {
  const { t } = useTranslation()
  const [presses, setPresses] = useState(0)
  return (
    <IconButton
      {...rest}
      data-back=""
      aria-label={rest['aria-label'] ?? t('actions.back')}
      // One button may stand above page after page: each press makes it another, for a double tap to lead back once.
      value={presses}
      onClick={(event) => {
        setPresses(presses + 1)
        onClick?.(event)
      }}
    >
      <ChevronLeft aria-hidden="true" size={24} className="rtl:-scale-x-100" />
    </IconButton>
  )
}
