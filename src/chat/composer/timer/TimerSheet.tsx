import { Check } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
  sheetBodyClass,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'
import { type DisappearingTimer, disappearingTimerOptions } from './disappearing-timers.ts'

interface TimerSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  timer: DisappearingTimer
  onChoose: (timer: DisappearingTimer) => void
}

export function TimerSheet({ open, onOpenChange, timer, onChoose }: TimerSheetProps) {
  const { t } = useTranslation('chat')
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom" className={bottomSheetClass}>
        <SheetGrab />
        <SheetTitle className={`${sheetTitleClass} pb-1 pe-tap`}>
          {t('composer.expireSheetTitle')}
        </SheetTitle>
        <SheetDescription className="flex-none pb-4">
          {t('composer.expireSheetDesc')}
        </SheetDescription>
        <div className={sheetBodyClass}>
          <ListGroup>
            {disappearingTimerOptions.map((option) => {
              const isChosen = option.key === timer.key
              return (
                <ListRow
                  key={option.key}
                  aria-pressed={isChosen}
                  title={t(`composer.expires.${option.key}`)}
                  chevron={false}
                  trailing={isChosen && <Check aria-hidden="true" size={20} />}
                  onClick={() => {
                    onChoose(option)
                    onOpenChange(false)
                  }}
                  className="min-h-12 aria-pressed:bg-sage-tint aria-pressed:text-sage-text"
                />
              )
            })}
          </ListGroup>
        </div>
      </SheetContent>
    </Sheet>
  )
}
