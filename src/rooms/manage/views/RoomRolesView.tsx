import { Plus } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { canManageCohosts } from '#lib/room-rank.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import type { RoomMember } from '../../api/records.ts'
import { roomManageApi } from '../api.ts'
import { Loaded } from '../Loaded.tsx'
import { InitialAvatar, MemberName } from '../RoomManageUiParts.tsx'
import { nameOf, useStaffRead } from '../reads.ts'
import {
  GIVEN_ROLES,
  type GivenRole,
  RemoveRoleConfirm,
  RolePickerSheet,
} from '../sheets/RoleSheets.tsx'
import { RowButton } from './RowParts.tsx'
import type { ViewProps } from './view-props.ts'

export function RoomRolesView({ roomId, myRole, tint }: ViewProps) {
  const { t } = useTranslation('rooms')
  // The service lists all staff on the first page of the members.
  const read = useStaffRead(roomId, ['staff'], roomManageApi.members)
  const [giving, setGiving] = useState<GivenRole | null>(null)
  const [losing, setLosing] = useState<RoomMember | null>(null)

  function lines(people: RoomMember[], canRemove: boolean) {
    if (people.length === 0)
      return <MutedText className="px-4 py-3.5">{t('manage.rolesView.none')}</MutedText>
    return people.map((member) => (
      <ListRow
        key={member.userId}
        leading={<InitialAvatar name={nameOf(member)} tint={tint} />}
        title={<MemberName name={nameOf(member)} role={member.role} />}
        trailing={
          canRemove && (
            <RowButton about={nameOf(member)} onClick={() => setLosing(member)}>
              {t('manage.rolesView.remove')}
            </RowButton>
          )
        }
      />
    ))
  }
  const card = (members: RoomMember[], role: GivenRole, canManage: boolean) => (
    <RoleCard title={t(`manage.rolesView.${role}s`)} note={t(`manage.rolesView.${role}sSub`)}>
      {lines(
        members.filter((member) => member.role === role),
        canManage,
      )}
      {canManage && (
        <div className="p-1">
          <AppButton variant="text" block onClick={() => setGiving(role)}>
            <Plus aria-hidden="true" size={20} />
            {t(GIVEN_ROLES[role].label)}
          </AppButton>
        </div>
      )}
    </RoleCard>
  )
  return (
    <>
      <Loaded read={read} variant="card" lines={3}>
        {({ members }) => (
          <div className="flex flex-col gap-6">
            <RoleCard
              title={t('manage.rolesView.primary')}
              note={t('manage.rolesView.primaryNote')}
            >
              {lines(members.filter(({ role }) => role === 'host').slice(0, 1), false)}
            </RoleCard>
            {card(members, 'cohost', canManageCohosts(myRole))}
            {card(members, 'moderator', true)}
          </div>
        )}
      </Loaded>
      {giving && (
        <RolePickerSheet
          roomId={roomId}
          tint={tint}
          giving={giving}
          onClose={() => setGiving(null)}
        />
      )}
      {losing && (
        <RemoveRoleConfirm
          roomId={roomId}
          tint={tint}
          member={losing}
          onClose={() => setLosing(null)}
        />
      )}
    </>
  )
}

function RoleCard({ title, note, children }: { title: string; note: string; children: ReactNode }) {
  const id = useId()
  return (
    <section aria-labelledby={id}>
      <h2 id={id} className="mx-2 font-bold text-heading">
        {title}
      </h2>
      <MutedText className="mx-2 mb-2">{note}</MutedText>
      <ListGroup>{children}</ListGroup>
    </section>
  )
}
