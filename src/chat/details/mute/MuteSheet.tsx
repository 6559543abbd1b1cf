import { BellRing, Check } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import type { MuteDuration, MuteState } from '#realtime/conversations/conversations-client.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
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
import { toast } from '#ui/toast.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import { muteChoices } from './mute-text.ts'
import { changeMute } from './use-mute-state.ts'
import '../texts.ts'

const TOAST_MS = 4000

interface MuteSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  conversationId: string
  /** Who will not know: the other person, or the group. */
  peerName: string
  mute: MuteState | null | undefined
}

export function MuteSheet({ open, onOpenChange, conversationId, peerName, mute }: MuteSheetProps) {
  const { t } = useTranslation('details')
  const { busy: isBusy, alone } = useOneAtATime()
  const isMuted = mute?.muted === true

  async function choose(duration: MuteDuration): Promise<void> {
    // The newer toast of a conversation takes the place of the older one.
    const options = { id: `mute-state-${conversationId}`, duration: TOAST_MS }
    try {
      await changeMute(conversationId, duration)
      toast.success(t(duration === 'off' ? 'unmuteToast' : 'muteToast'), options)
      onOpenChange(false)
    } catch {
      toast.error(t('muteFailed'), options)
    }
  }

  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom" hideClose className={bottomSheetClass}>
        <SheetGrab />
        <SheetTitle className={`${sheetTitleClass} pb-1`}>{t('muteTitle')}</SheetTitle>
        <SheetDescription className="flex-none pb-4">
          {t('muteSub', { name: peerName })}
        </SheetDescription>
        <div className={`${sheetBodyClass} space-y-3`}>
          {isMuted && (
            <ListGroup>
              <ListRow
                icon={<BellRing />}
                title={t('unmuteRow')}
                chevron={false}
                disabled={isBusy}
                onClick={() => void alone(() => choose('off'))}
              />
            </ListGroup>
          )}
          <ListGroup>
            {muteChoices.map(({ duration, text }) => {
              const isChosen = duration === 'forever' && isMuted && !mute?.muteUntil
              return (
                <ListRow
                  key={duration}
                  aria-pressed={isChosen}
                  title={t(text)}
                  chevron={false}
                  disabled={isBusy}
                  trailing={isChosen && <Check aria-hidden="true" size={20} />}
                  onClick={() => void alone(() => choose(duration))}
                  className="min-h-12 aria-pressed:bg-sage-tint aria-pressed:text-sage-text"
                />
              )
            })}
          </ListGroup>
        </div>
        <AppButton size="lg" block className="mt-4 flex-none" onClick={() => onOpenChange(false)}>
          {t('cancel')}
        </AppButton>
      </SheetContent>
    </Sheet>
  )
}
