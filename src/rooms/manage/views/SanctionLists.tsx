import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { displayNameFor } from '#core/people/display-name.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { ListRow } from '#ui/lists/ListRow.tsx'
import type { RoomTint } from '../../rules/rooms.ts'
import { roomManageApi } from '../api.ts'
import { reportReasonLabel } from '../labels.ts'
import { InitialAvatar, useRoomText } from '../RoomManageUiParts.tsx'
import { nameOf, useStaffRead } from '../reads.ts'
import type { BannedMember, RestrictedMember } from '../records.ts'
import { LiftBanSheet, LiftRestrictionSheet } from '../sheets/LiftSheets.tsx'
import { RowButton, Rows } from './RowParts.tsx'
import type { ViewProps } from './view-props.ts'

interface Target {
  userId: string
  name: string
}

export function RestrictedMembersView({ roomId, tint }: ViewProps) {
  const { t, stamp } = useRoomText()
  const read = useStaffRead(roomId, ['restricted'], roomManageApi.restricted)
  const [target, setTarget] = useState<Target | null>(null)
  return (
    <>
      <Rows read={read} empty={t('manage.restricted.empty')}>
        {(member) => (
          <SanctionRow
            key={member.userId}
            member={member}
            tint={tint}
            facts={t('manage.members.pausedUntil', { when: stamp(member.until) })}
            undoLabel={t('manage.restricted.lift')}
            onUndo={setTarget}
          />
        )}
      </Rows>
      {target && (
        <LiftRestrictionSheet roomId={roomId} target={target} onClose={() => setTarget(null)} />
      )}
    </>
  )
}

export function BannedMembersView({ roomId, tint }: ViewProps) {
  const { t, day } = useRoomText()
  const read = useStaffRead(roomId, ['banned'], roomManageApi.banned)
  const [target, setTarget] = useState<Target | null>(null)
  const factsOf = ({ at, byName, byUid }: BannedMember) => {
    const name = isolated(displayNameFor({ name: byName, userId: byUid }))
    return `${t('manage.banned.date', { date: day(at) })} · ${t('manage.banned.by', { name })}`
  }
  return (
    <>
      <Rows read={read} empty={t('manage.banned.empty')}>
        {(member) => (
          <SanctionRow
            key={member.userId}
            member={member}
            tint={tint}
            facts={factsOf(member)}
            undoLabel={t('manage.banned.unban')}
            onUndo={setTarget}
          />
        )}
      </Rows>
      {target && <LiftBanSheet roomId={roomId} target={target} onClose={() => setTarget(null)} />}
    </>
  )
}

interface SanctionRowProps {
  member: RestrictedMember | BannedMember
  tint: RoomTint
  facts: string
  undoLabel: string
  onUndo: (target: Target) => void
}

function SanctionRow({ member, tint, facts, undoLabel, onUndo }: SanctionRowProps) {
  const { t } = useTranslation('rooms')
  const name = nameOf(member)
  return (
    <ListRow
      wrap
      leading={<InitialAvatar name={name} tint={tint} />}
      title={<bdi>{name}</bdi>}
      caption={
        <>
          {facts}
          <span className="block">{reportReasonLabel(t, member.reasonId)}</span>
        </>
      }
      trailing={
        <RowButton about={name} onClick={() => onUndo({ userId: member.userId, name })}>
          {undoLabel}
        </RowButton>
      }
    />
  )
}
