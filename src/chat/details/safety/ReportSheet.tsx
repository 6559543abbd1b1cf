/*
 * Takes a report on a person in a bottom sheet, first as a form and then as a confirmation.
 * `Report` holds which of the two is shown: `ReportForm` calls `onDone` with the outcome of the
 * block, and that answer swaps the form for `ReportDone`. Closing from the confirmation goes back
 * to the owner of the open state through `onOpenChange`.
 */
import { CircleCheck } from 'lucide-react'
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
} from '#ui/overlays/Sheet.tsx'
import { useOpenings } from '../use-openings.ts'
import { ReportForm } from './ReportForm.tsx'
import '../texts.ts'

interface ReportSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  name: string
  reportedUserId: string
  conversationId: string
  /** False when the person could not be blocked; why not has been said by then. */
  onBlock: () => Promise<boolean>
}

export function ReportSheet({ open, onOpenChange, ...report }: ReportSheetProps) {
  // Used as the key of `Report`: a new value mounts it afresh, so the sheet begins with the form
  // and not with the last confirmation.
  const opening = useOpenings(open)
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom" className={bottomSheetClass}>
        <SheetGrab />
        {/* An answer that comes after the sheet was closed finds its own form gone. */}
        <Report key={opening} {...report} close={() => onOpenChange(false)} />
      </SheetContent>
    </Sheet>
  )
}

/**
 * The content gets `close` in place of the open state, so it can shut the sheet but not open it.
 */
type ReportProps = Omit<ReportSheetProps, 'open' | 'onOpenChange'> & { close: () => void }

function Report({ close, ...report }: ReportProps) {
  // An object and not a bare boolean, because it is tested for truth: `{ wasBlocked: false }`
  // still shows the confirmation, while a plain false would leave the form standing.
  const [done, setDone] = useState<{ wasBlocked: boolean } | null>(null)
  return done ? (
    <ReportDone name={report.name} wasBlocked={done.wasBlocked} close={close} />
  ) : (
    <ReportForm {...report} onDone={(wasBlocked) => setDone({ wasBlocked })} />
  )
}

interface ReportDoneProps {
  name: string
  /**
   * False when no block was asked for, and also when one was asked for and did not happen.
   */
  wasBlocked: boolean
  close: () => void
}

/**
 * Appears in place of the form, and the `status` role lets screen readers announce that change
 * politely.
 */
function ReportDone({ name, wasBlocked, close }: ReportDoneProps) {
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
