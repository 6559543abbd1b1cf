import { useTranslation } from 'react-i18next'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { formatToman } from '#ui/text/money.ts'
import '../texts.ts'

interface PaidEventConfirmSheetProps {
  open: boolean
  priceToman: number | null
  /** A seat is held since they went to the bank for it. */
  isHeld: boolean
  busy?: boolean
  onConfirm: () => void
  onCancel: () => void
}

export function PaidEventConfirmSheet({
  priceToman,
  isHeld,
  onCancel,
  ...sheet
}: PaidEventConfirmSheetProps) {
  const { t, i18n } = useTranslation('rooms', { keyPrefix: 'registration' })
  const amount = formatToman(priceToman ?? 0, i18n.language)
  return (
    <ConfirmSheet
      {...sheet}
      onOpenChange={(open) => open || onCancel()}
      tone="brand"
      title={t('confirmTitle')}
      description={t('confirmBody', { amount })}
      confirmLabel={t('confirmCta')}
      cancelLabel={t('confirmCancel')}
    >
      <div data-testid="event-price" className="rounded-card bg-cream-warm px-4 py-3">
        <p className="text-lead font-bold text-heading">{amount}</p>
        <p className="text-small text-text-secondary">{t('confirmMethod')}</p>
      </div>
      {isHeld && <p>{t('held')}</p>}
    </ConfirmSheet>
  )
}
