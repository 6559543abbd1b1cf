import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { isSteppingBack } from '#core/navigation/back-stack.ts'
import { BackButton } from '#ui/controls/BackButton.tsx'
import { Sheet, SheetContent, SheetDescription, SheetTitle } from '#ui/overlays/Sheet.tsx'
import './texts.ts'

interface DetailsSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** Leads from a page below the first one back to that; absent on the first. */
  onBack?: () => void
  title: string
  description: string
  /** The page has a bar of its own. */
  hidesBar?: boolean
  children: ReactNode
}

/** The sheet with everything about a conversation, at the edge of the screen. */
export function DetailsSheet(props: DetailsSheetProps) {
  const { open, onOpenChange, onBack, title, description, hidesBar = false, children } = props
  const { t } = useTranslation('details')
  return (
    <Sheet
      open={open}
      // A phone's own back button does what the arrow does.
      onOpenChange={(next) => (onBack && isSteppingBack() ? onBack() : onOpenChange(next))}
    >
      <SheetContent
        hideClose
        className="bottom-[var(--qu-keyboard)] flex w-full flex-col overflow-hidden px-0 pb-0 pt-safe-top small:max-w-[24rem]"
      >
        <div className={hidesBar ? 'sr-only' : 'flex min-h-14 flex-none items-center gap-1 px-2'}>
          {!hidesBar && (
            <BackButton
              aria-label={t(onBack ? 'back' : 'close')}
              onClick={onBack ?? (() => onOpenChange(false))}
            />
          )}
          <SheetTitle className="truncate">{title}</SheetTitle>
          <SheetDescription className="sr-only">{description}</SheetDescription>
        </div>
        {children}
      </SheetContent>
    </Sheet>
  )
}
