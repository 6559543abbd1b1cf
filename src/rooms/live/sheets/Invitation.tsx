import { useState } from 'react'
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
import { nameOf } from '../parts/LiveFace.tsx'
import type { Stage } from '../stage/use-stage.ts'
import { LiveSheet, SheetSwitch } from './LiveSheet.tsx'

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
            {/* It comes unasked: a key pressed for a comment must not answer it. */}
            <AlertDialogTitle data-initial-focus="" tabIndex={-1} className="outline-none">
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
      <LiveSheet
        open={stage.isChoosing}
        onOpenChange={stage.stopChoosing}
        title={t('joinStageTitle')}
        description={t('joinStageSub')}
        showsDescription
      >
        <DeviceChoices stage={stage} />
      </LiveSheet>
    </>
  )
}

function DeviceChoices({ stage }: { stage: Stage }) {
  const { t } = useTranslation('rooms', { keyPrefix: 'liveV2' })
  const [microphone, setMicrophone] = useState(false)
  const [wantsCamera, setWantsCamera] = useState(false)
  // This is a stage of sound: the camera only ever goes along with the microphone.
  const camera = microphone && wantsCamera
  return (
    <>
      <SheetSwitch label={t('joinStageMicSwitch')} checked={microphone} onChange={setMicrophone} />
      {stage.event?.mediaKind === 'video' && (
        <SheetSwitch
          label={t('joinStageCamSwitch')}
          checked={camera}
          disabled={!microphone}
          onChange={setWantsCamera}
        />
      )}
      <AppButton
        variant="primary"
        size="lg"
        block
        className="mt-4"
        busy={stage.busy}
        onClick={() => stage.joinStage({ microphone, camera })}
      >
        {t('joinStageCta')}
      </AppButton>
    </>
  )
}
