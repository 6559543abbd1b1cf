import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import type { Stage } from '#rooms/live/stage/use-stage.ts'
import { LiveSheet, SheetSwitch } from '#rooms/screens.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'

/** The way onto the stage: the practitioner's question, then the choice of devices. */
export function HostedInvitation({ stage }: { stage: Stage }) {
  const { t } = useTranslation('plan', { keyPrefix: 'hosted' })
  const isLocked = useAppLockStore((store) => store.locked)
  return (
    <>
      <ConfirmSheet
        // Under the lock it would get no focus, and a step back would decline it unseen.
        open={stage.invited && !isLocked}
        onOpenChange={stage.declineInvitation}
        tone="brand"
        title={t('inviteTitle')}
        description={t('inviteBody')}
        confirmLabel={t('inviteAccept')}
        cancelLabel={t('inviteDecline')}
        busy={stage.busy}
        onConfirm={stage.acceptInvitation}
      />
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
  const { t } = useTranslation('plan', { keyPrefix: 'hosted' })
  const [microphone, setMicrophone] = useState(false)
  const [camera, setCamera] = useState(false)
  return (
    <>
      <SheetSwitch label={t('joinStageMic')} checked={microphone} onChange={setMicrophone} />
      {stage.event?.mediaKind === 'video' && (
        <SheetSwitch label={t('joinStageCam')} checked={camera} onChange={setCamera} />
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
