import { useTranslation } from 'react-i18next'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import type { Stage } from '#rooms/live/stage/use-stage.ts'
import { JoinStageSheet } from '#rooms/screens.ts'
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
      <JoinStageSheet
        stage={stage}
        words={{
          title: t('joinStageTitle'),
          description: t('joinStageSub'),
          microphone: t('joinStageMic'),
          camera: t('joinStageCam'),
          join: t('joinStageCta'),
        }}
      />
    </>
  )
}
