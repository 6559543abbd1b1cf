import { useState } from 'react'
import { bottomSheetClass, Sheet, SheetContent, SheetGrab } from '#ui/overlays/Sheet.tsx'
import { useOpenings } from '../use-openings.ts'
import { ReportDone } from './ReportDone.tsx'
import { ReportForm } from './ReportForm.tsx'
import '../texts.ts'

interface ReportSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  name: string
  reportedUserId: string
  conversationId: string
  /** Whether it is done; why not has been said by then. */
  onBlock: () => Promise<boolean>
}

export function ReportSheet({ open, onOpenChange, ...report }: ReportSheetProps) {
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

type ReportProps = Omit<ReportSheetProps, 'open' | 'onOpenChange'> & { close: () => void }

function Report({ close, ...report }: ReportProps) {
  const [done, setDone] = useState<{ wasBlocked: boolean } | null>(null)
  return done ? (
    <ReportDone name={report.name} wasBlocked={done.wasBlocked} close={close} />
  ) : (
    <ReportForm {...report} onDone={(wasBlocked) => setDone({ wasBlocked })} />
  )
}
