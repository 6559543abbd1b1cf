/*
 * Confirms that a report was sent and offers one button to close. It keeps no state: the text
 * depends on `wasBlocked`, and closing is left to the caller.
 */
import { CircleCheck } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { SheetDescription, SheetTitle } from '#ui/overlays/Sheet.tsx'

interface ReportDoneProps {
  name: string
  /**
   * Chooses the text that also names the block. Pass true only when the block went through, not
   * when it was merely asked for.
   */
  wasBlocked: boolean
  close: () => void
}

/**
 * The `status` role makes this a polite live region, and the icon is hidden from screen readers
 * because the title says the same.
 */
export function ReportDone({ name, wasBlocked, close }: ReportDoneProps) {
  const { t } = useTranslation('details')
  return (
    <div role="status" className="flex flex-col items-center pt-6 text-center">
      <span
        aria-hidden="true"
        className="mb-4 grid size-14 place-items-center rounded-card bg-sage-tint text-sage-text"
      >
        <CircleCheck size={28} />
      </span>
      <SheetTitle>{t('doneT')}</SheetTitle>
      <SheetDescription className="mt-2 max-w-[34ch]">
        {wasBlocked ? t('doneBlockedB', { name }) : t('doneB')}
      </SheetDescription>
      <AppButton variant="brand" size="lg" block className="mt-6" onClick={close}>
        {t('done')}
      </AppButton>
    </div>
  )
}
