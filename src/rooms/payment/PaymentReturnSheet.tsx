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
import { type PaymentReturns, STEMS } from './payment-return.ts'
import '../texts.ts'

/** What became of a payment, if that is not what its payer has hoped for. */
export function PaymentReturnSheet({ payment }: { payment: PaymentReturns }) {
  const { kind, completing, checkAgain, close } = payment
  const { t } = useTranslation('rooms', { keyPrefix: 'payment' })
  // The sheet keeps its words while it slides away.
  const [shown, setShown] = useState(kind ?? 'pending')
  if (kind && kind !== shown) setShown(kind)
  return (
    <Sheet open={kind !== null} onOpenChange={(open) => open || close()}>
      <SheetContent
        side="bottom"
        hideClose
        data-testid="payment-return-sheet"
        className={bottomSheetClass}
      >
        <SheetGrab />
        <SheetTitle className={sheetTitleClass}>{t(`${STEMS[shown]}Title`)}</SheetTitle>
        <SheetDescription className="mb-5">{t(`${STEMS[shown]}Body`)}</SheetDescription>
        <div className="space-y-2">
          {shown === 'pending' && (
            <AppButton variant="brand" size="lg" block busy={completing} onClick={checkAgain}>
              {t('checkAgain')}
            </AppButton>
          )}
          <AppButton
            variant={shown === 'pending' ? 'outline' : 'brand'}
            size="lg"
            block
            onClick={close}
          >
            {t('ok')}
          </AppButton>
        </div>
      </SheetContent>
    </Sheet>
  )
}
