/*
 * Shows a bottom sheet in which somebody picks how long a conversation stays muted, or ends the
 * mute. MuteSheet draws the frame and turns a cancel into onOpenChange(false), while MuteChoices
 * holds the rows and the write. A pressed row goes through muteWrite to useWrite, and a toast
 * tells when it is saved. The state on show comes in as the mute property, so the sheet keeps no
 * copy of it that could fall behind.
 */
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
import { useWrite } from '#ui/use-write.ts'
import { muteChoices } from './mute-text.ts'
import { muteWrite } from './mute-write.ts'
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

/**
 * What remains in choices is conversationId and mute, which is what MuteChoices takes besides
 * close.
 */
export function MuteSheet({ open, onOpenChange, peerName, ...choices }: MuteSheetProps) {
  const { t } = useTranslation('details')
  const close = () => onOpenChange(false)
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom" hideClose className={bottomSheetClass}>
        <SheetGrab />
        <SheetTitle className={`${sheetTitleClass} pb-1`}>{t('muteTitle')}</SheetTitle>
        <SheetDescription className="flex-none pb-4">
          {t('muteSub', { name: peerName })}
        </SheetDescription>
        <MuteChoices {...choices} close={close} />
        <AppButton size="lg" block className="mt-4 flex-none" onClick={close}>
          {t('cancel')}
        </AppButton>
      </SheetContent>
    </Sheet>
  )
}

type MuteChoicesProps = Pick<MuteSheetProps, 'conversationId' | 'mute'> & { close: () => void }

function MuteChoices({ conversationId, mute, close }: MuteChoicesProps) {
  const { t } = useTranslation('details')
  // A state that is not known yet counts as not muted, so the row that ends a mute stays away
  // until the state says otherwise.
  const isMuted = mute?.muted === true
  // The key holds the conversation id, so writes for two conversations are not taken for the same
  // one.
  const { isStill, write } = useWrite<MuteState, MuteDuration>(`mute ${conversationId}`, {
    failed: t('muteFailed'),
    onSaved({ carries, isWanted }) {
      // The newer toast of a conversation takes the place of the older one.
      const options = { id: `mute-state-${conversationId}`, duration: TOAST_MS }
      // The text follows the duration that this write carried, not the mute property, which may
      // not have caught up yet.
      toast.success(t(carries === 'off' ? 'unmuteToast' : 'muteToast'), options)
      // The toast comes in any case, but the sheet closes just when the result is still wanted.
      if (isWanted) close()
    },
    hasNoPlace: true,
  })
  const choose = (duration: MuteDuration) => void write(muteWrite(conversationId, duration))
  return (
    <div className={`${sheetBodyClass} space-y-3`}>
      {isMuted && (
        <ListGroup>
          <ListRow
            icon={<BellRing />}
            title={t('unmuteRow')}
            chevron={false}
            disabled={isStill}
            onClick={() => choose('off')}
          />
        </ListGroup>
      )}
      <ListGroup>
        {muteChoices.map(({ duration, text }) => {
          // The state holds an end, not the choice that led to it. With muted true and no end,
          // "forever" gets the check mark; with an end three hours away no row does, since that
          // may be the rest of 8 hours or of a day.
          const isChosen = duration === 'forever' && isMuted && !mute?.muteUntil
          return (
            <ListRow
              key={duration}
              aria-pressed={isChosen}
              title={t(text)}
              chevron={false}
              disabled={isStill}
              trailing={isChosen && <Check aria-hidden="true" size={20} />}
              onClick={() => choose(duration)}
              className="min-h-12 aria-pressed:bg-sage-tint aria-pressed:text-sage-text"
            />
          )
        })}
      </ListGroup>
    </div>
  )
}
