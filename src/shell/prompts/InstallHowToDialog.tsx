import { Share, SquarePlus } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { Button } from '#ui/controls/Button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#ui/overlays/Dialog.tsx'
import { localizeDigits } from '#ui/time/format.ts'

const STEPS: [key: 'install.step1' | 'install.step2' | 'install.step3', icon: ReactNode][] = [
  ['install.step1', null],
  ['install.step2', <Share key="share" size={20} />],
  ['install.step3', <SquarePlus key="add" size={20} />],
]

interface InstallHowToDialogProps {
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Tells how to install the app by hand, on devices where no page may ask for it. */
export function InstallHowToDialog({ open, onOpenChange }: InstallHowToDialogProps) {
  const { t, i18n } = useTranslation()
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{t('install.title')}</DialogTitle>
          <DialogDescription>{t('install.body')}</DialogDescription>
        </DialogHeader>
        <ol className="flex flex-col gap-3">
          {STEPS.map(([key, icon], index) => (
            <li key={key} className="flex items-center gap-3">
              <span
                aria-hidden="true"
                className="grid size-8 flex-none place-items-center rounded-pill bg-sage-tint text-small font-bold text-sage-text"
              >
                {localizeDigits(index + 1, i18n.language)}
              </span>
              <span className="min-w-0 flex-1">{t(key)}</span>
              {icon && (
                <span aria-hidden="true" className="flex-none text-text-secondary">
                  {icon}
                </span>
              )}
            </li>
          ))}
        </ol>
        <DialogFooter>
          <Button variant="outline" onClick={() => onOpenChange(false)}>
            {t('actions.close')}
          </Button>
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
