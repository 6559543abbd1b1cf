/*
 * Gives and takes the two roles in `GIVEN_ROLES`. `RolePickerSheet` lists members to choose from
 * and passes the chosen one to `useAddRole`, which looks up the call and the toast of the role;
 * `RemoveRoleConfirm` asks first and hands its deed to `ConfirmDeed`. Both ways build on
 * `roleWrite` and use the record `TEAM`, so giving and taking count as writes of the same record.
 */
import { useTranslation } from 'react-i18next'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DetailSheet } from '#ui/overlays/DetailSheet.tsx'
import type { RoomMember } from '../../api/records.ts'
import type { RoomTint } from '../../rules/rooms.ts'
import { roomManageApi } from '../api.ts'
import { InitialAvatar, MemberLine } from '../RoomManageUiParts.tsx'
import { nameOf } from '../reads.ts'
import { useStaffWrite } from '../use-staff-write.ts'
import { MemberSearch } from '../views/MemberSearch.tsx'
import { ConfirmDeed } from './ConfirmDeed.tsx'

/** The roles that staff give and take; the others are Quorel's to give. */
export const GIVEN_ROLES = {
  cohost: {
    label: 'manage.rolesView.addCohost',
    added: 'manage.rolesView.cohostToast',
    add: roomManageApi.addCohost,
  },
  moderator: {
    label: 'manage.rolesView.addModerator',
    added: 'manage.rolesView.modToast',
    add: roomManageApi.addModerator,
  },
} as const

export type GivenRole = keyof typeof GIVEN_ROLES

/** Who is in a room's team is one record, with a field for everybody. */
const TEAM = 'team'

/**
 * Null stands for having no role, so one shape serves both ways: giving carries `{ [userId]:
 * 'cohost' }`, taking carries `{ [userId]: null }`. The caller adds `send` and `done`.
 */
const roleWrite = (roomId: string, userId: string, role: GivenRole | null) => ({
  carries: { [userId]: role },
  isRecord: true,
  async find() {
    // The service lists the team first.
    const { members } = await roomManageApi.members(roomId)
    // Someone the list lacks becomes null through `?? null`. After a removal that equals the null
    // asked for and answers true; while the same person is still listed as `moderator` it answers
    // false. Giving `cohost` needs exactly that role to be listed.
    return (members.find((one) => one.userId === userId)?.role ?? null) === role
  },
})

export function useAddRole(roomId: string, onDone: () => void) {
  const { t } = useTranslation('rooms')
  const { isStill: busy, write } = useStaffWrite(roomId, TEAM, { onDone })
  function addRole(role: GivenRole, userId: string): void {
    const { add, added } = GIVEN_ROLES[role]
    void write({
      ...roleWrite(roomId, userId, role),
      done: t(added),
      send: () => add(roomId, userId),
    })
  }
  return { busy, addRole }
}

interface RoleSheetProps {
  roomId: string
  tint: RoomTint
  onClose: () => void
}

export function RolePickerSheet({
  roomId,
  tint,
  giving,
  onClose,
}: RoleSheetProps & { giving: GivenRole }) {
  const { t } = useTranslation('rooms')
  // `busy` belongs to the whole team record, so every row is disabled while one write is under
  // way, not just the row that was pressed.
  const { busy, addRole } = useAddRole(roomId, onClose)
  return (
    <DetailSheet tall title={t(GIVEN_ROLES[giving].label)} onClose={onClose}>
      <MemberSearch
        roomId={roomId}
        withoutStaff
        empty={t('manage.rolesView.pickerEmpty')}
        row={(member) => (
          <ListRow
            key={member.userId}
            chevron={false}
            leading={<InitialAvatar name={nameOf(member)} tint={tint} />}
            title={<bdi>{nameOf(member)}</bdi>}
            disabled={busy}
            onClick={() => addRole(giving, member.userId)}
          />
        )}
      />
    </DetailSheet>
  )
}

interface RemoveRoleConfirmProps extends RoleSheetProps {
  member: RoomMember
  onRemoved?: () => void
}

export function RemoveRoleConfirm(props: RemoveRoleConfirmProps) {
  const { roomId, tint, member, onClose, onRemoved } = props
  const { t } = useTranslation('rooms')
  const { userId, role } = member
  // Any role but `cohost` takes the moderator call, so `member` is expected to hold one of the two
  // given roles.
  const remove = role === 'cohost' ? roomManageApi.removeCohost : roomManageApi.removeModerator
  return (
    <ConfirmDeed
      roomId={roomId}
      record={TEAM}
      about={nameOf(member)}
      deed={{
        ...roleWrite(roomId, userId, null),
        done: t('manage.rolesView.removedToast'),
        send: () => remove(roomId, userId),
      }}
      texts={{
        title: t('manage.rolesView.removeTitle'),
        body: t('manage.rolesView.removeBody'),
        cta: t('manage.rolesView.remove'),
      }}
      onClose={onClose}
      onDone={onRemoved}
    >
      {() => <MemberLine name={nameOf(member)} role={role} tint={tint} />}
    </ConfirmDeed>
  )
}
