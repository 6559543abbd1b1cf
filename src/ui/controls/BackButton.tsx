import { ChevronLeft } from 'lucide-react'
import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { IconButton } from './IconButton.tsx'

/** Leads back to where the person came from. */
export function BackButton(props: Omit<ComponentProps<'button'>, 'children'>) {
  const { t } = useTranslation()
  return (
    <IconButton {...props} aria-label={props['aria-label'] ?? t('actions.back')}>
      <ChevronLeft aria-hidden="true" size={24} className="rtl:-scale-x-100" />
    </IconButton>
  )
}
