import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'
import type { PaymentReturnKind } from './payment-return.ts'
import '../texts.ts'

const STEMS = {
  failed: 'failed',
  pending: 'pending',
  paid_but_full: 'paidButFull',
  paid_but_closed: 'paidButClosed',
} as const

interface PaymentReturnSheetProps {
  /** Open while there is one. */
  kind: PaymentReturnKind | null
  onClose: () => void
}

export function PaymentReturnSheet({ kind, onClose }: PaymentReturnSheetProps) {
  const { t } = useTranslation('rooms', { keyPrefix: 'payment' })
  // The sheet keeps its words while it slides away.
  const [shown, setShown] = useState(kind ?? 'pending')
  if (kind && kind !== shown) setShown(kind)
  return (
    <Sheet open={kind !== null} onOpenChange={(open) => open || onClose()}>
      <SheetContent
        side="bottom"
        hideClose
        data-testid="payment-return-sheet"
        className={bottomSheetClass}
      >
        <SheetGrab />
        <SheetTitle className={sheetTitleClass}>{t(`${STEMS[shown]}Title`)}</SheetTitle>
        <SheetDescription className="mb-5">{t(`${STEMS[shown]}Body`)}</SheetDescription>
        <AppButton variant="brand" size="lg" block onClick={onClose}>
          {t('ok')}
        </AppButton>
      </SheetContent>
    </Sheet>
  )
}
