import { CirclePause, Lock } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { serviceClock } from '#realtime/messages/page-messages.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import type { RoomMe, RoomWarning } from '../../api/records.ts'
import { reportReasonLabel } from '../../manage/labels.ts'
import { useRoomText } from '../../manage/RoomManageUiParts.tsx'
import { newestWarning } from '../room-rules.ts'

/** What the room's team has decided, as far as it concerns this member. */
export function ModerationNotices({ me }: { me: RoomMe }) {
  const { t, stamp } = useRoomText()
  const pausedUntil = Date.parse(me.restriction?.until ?? '')
  return (
    <>
      <RoomWarningCard warnings={me.warnings} />
      {me.readOnly && (
        <Notice role="status" icon={<Lock size={20} />}>
          <p className="font-bold">{t('modstate.readOnlyTitle')}</p>
          <p>{t('modstate.readOnlySub')}</p>
        </Notice>
      )}
      {pausedUntil > serviceClock.now() && (
        <Notice role="status" tone="warning" icon={<CirclePause size={20} />}>
          <p className="font-bold">{t('modstate.restrictedBar', { when: stamp(pausedUntil) })}</p>
          <p>{t('modstate.restrictedSub')}</p>
        </Notice>
      )}
    </>
  )
}

function RoomWarningCard({ warnings }: { warnings: readonly RoomWarning[] }) {
  const { t } = useTranslation('rooms')
  const warning = newestWarning(warnings)
  if (!warning) return null
  return (
    <Notice role="status" tone="warning">
      <p className="font-bold">{t('modstate.warningTitle')}</p>
      <p>{t('modstate.warningBody')}</p>
      <p className="font-semibold">
        {t('modstate.warningReason', { reason: reportReasonLabel(t, warning.reasonId) })}
      </p>
      {warning.note && <WrittenText className="text-text">{warning.note}</WrittenText>}
      <p className="mt-1 text-caption text-text-secondary">{t('modstate.warningFoot')}</p>
    </Notice>
  )
}
