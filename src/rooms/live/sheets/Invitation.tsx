import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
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
import { nameOf } from '../parts/LiveFace.tsx'
import type { Stage } from '../stage/use-stage.ts'
import { JoinStageSheet } from './JoinStageSheet.tsx'

const INVITERS = ['host', 'cohost', 'company']

/** The way onto the stage: a question that only an answer closes, then the choice of devices. */
export function Invitation({ stage }: { stage: Stage }) {
  const { t } = useTranslation('rooms', { keyPrefix: 'liveV2' })
  const inviter = stage.roster?.stage.find(({ role }) => INVITERS.includes(role))
  return (
    <>
      <AlertDialog open={stage.invited}>
        <AlertDialogContent>
          <AlertDialogHeader>
            <AlertDialogTitle {...restingFocus} className="outline-none">
              {inviter
                ? t('inviteTitleNamed', { name: isolated(nameOf(inviter)) })
                : t('inviteTitleGeneric')}
            </AlertDialogTitle>
            <AlertDialogDescription>{t('inviteBody')}</AlertDialogDescription>
          </AlertDialogHeader>
          <AlertDialogFooter>
            <AppButton disabled={stage.busy} onClick={stage.declineInvitation}>
              {t('inviteDecline')}
            </AppButton>
            <AppButton variant="primary" disabled={stage.busy} onClick={stage.acceptInvitation}>
              {t('inviteAccept')}
            </AppButton>
          </AlertDialogFooter>
        </AlertDialogContent>
      </AlertDialog>
      <JoinStageSheet
        stage={stage}
        // This is a stage of sound.
        cameraNeedsMicrophone
        words={{
          title: t('joinStageTitle'),
          description: t('joinStageSub'),
          microphone: t('joinStageMicSwitch'),
          camera: t('joinStageCamSwitch'),
          join: t('joinStageCta'),
        }}
      />
    </>
  )
}
