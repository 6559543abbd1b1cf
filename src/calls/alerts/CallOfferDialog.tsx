import { useTranslation } from 'react-i18next'
import { displayNameFor } from '#core/people/display-name.ts'
import type { CallRecord } from '#core/records/call.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import {
  AlertDialog,
  AlertDialogContent,
  AlertDialogDescription,
  AlertDialogFooter,
  AlertDialogHeader,
  AlertDialogTitle,
} from '#ui/overlays/AlertDialog.tsx'
import { restingFocus } from '#ui/overlays/focus-trap.ts'
import { calls } from '../signalling/page-calls.ts'

interface CallOfferDialogProps {
  call: CallRecord
  onJoin(): void
}

/** The caller waits in a call that was answered here, while this device has not heard that it counted. */
export function CallOfferDialog({ call, onJoin }: CallOfferDialogProps) {
  const { t } = useTranslation('calls')
  const title = call.kind === 'video' ? 'session.videoInProgress' : 'session.voiceInProgress'
  return (
    <AlertDialog open>
      <AlertDialogContent>
        <AlertDialogHeader>
          <AlertDialogTitle {...restingFocus} className="outline-none">
            {t(title)}
          </AlertDialogTitle>
          <AlertDialogDescription>
            <bdi className="block font-semibold">
              {displayNameFor({ name: call.caller?.name, userId: call.caller?.uid })}
            </bdi>
            {t('session.joinNow')}
          </AlertDialogDescription>
        </AlertDialogHeader>
        <AlertDialogFooter>
          <AppButton onClick={() => void calls.refuseOffer(call)}>{t('session.ariaEnd')}</AppButton>
          <AppButton variant="primary" onClick={onJoin}>
            {t('session.join')}
          </AppButton>
        </AlertDialogFooter>
      </AlertDialogContent>
    </AlertDialog>
  )
}
