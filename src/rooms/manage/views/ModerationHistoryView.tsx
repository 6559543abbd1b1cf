import type { TFunction } from 'i18next'
import { useState } from 'react'
import { displayNameFor } from '#core/people/display-name.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { roomManageApi } from '../api.ts'
import { auditActionLabel, auditTargetLabel, reportReasonLabel, roomRoleLabel } from '../labels.ts'
import { useRoomText } from '../RoomManageUiParts.tsx'
import { useStaffRead } from '../reads.ts'
import type { AuditEntry } from '../records.ts'
import { auditActionColour } from '../tables.ts'
import { Rows } from './RowParts.tsx'
import type { ViewProps } from './view-props.ts'

const FACTS = ['by', 'action', 'target', 'when', 'reason'] as const

/** What an entry says, in words; empty where it says nothing. */
function factsOf(entry: AuditEntry, t: TFunction<'rooms'>, stamp: (at: string) => string) {
  const actor = isolated(displayNameFor({ name: entry.byName, userId: entry.byUid }))
  const role = roomRoleLabel(t, entry.byRole)
  const target = auditTargetLabel(t, entry)
  return {
    by: role ? `${actor} (${role})` : actor,
    action: auditActionLabel(t, entry.action),
    target: target && isolated(target),
    when: stamp(entry.at),
    reason: reportReasonLabel(t, entry.reasonId),
  }
}

export function ModerationHistoryView({ roomId }: ViewProps) {
  const { t, stamp } = useRoomText()
  const read = useStaffRead(roomId, ['audit'], roomManageApi.audit)
  const [chosen, setChosen] = useState<AuditEntry | null>(null)
  const shown = chosen && factsOf(chosen, t, stamp)
  return (
    <>
      <Rows read={read} lines={3} empty={t('manage.history.empty')}>
        {(entry, index) => {
          const { by, action, target, when, reason } = factsOf(entry, t, stamp)
          return (
            <ListRow
              key={index}
              wrap
              leading={
                <span
                  className={`block size-2.5 rounded-pill ${auditActionColour(entry.action)}`}
                />
              }
              title={<DotJoined parts={[action, target]} />}
              caption={<DotJoined parts={[by, when, reason]} />}
              onClick={() => setChosen(entry)}
            />
          )
        }}
      </Rows>
      <MutedText className="mx-2">{t('manage.history.note')}</MutedText>
      {shown && (
        <DetailSheet title={shown.action} onClose={() => setChosen(null)}>
          <dl className="divide-y divide-hairline">
            {FACTS.filter((fact) => shown[fact]).map((fact) => (
              <div key={fact} className="flex flex-wrap gap-x-4 py-2.5">
                <dt className="min-w-24 text-text-muted">{t(`manage.history.${fact}`)}</dt>
                <dd className="flex-[1_1_8rem] [overflow-wrap:anywhere]">{shown[fact]}</dd>
              </div>
            ))}
          </dl>
          <MutedText className="mt-3">{t('manage.history.note')}</MutedText>
        </DetailSheet>
      )}
    </>
  )
}
