/*
 * Lists a room's members with their standing and opens sheets about the one pressed. The view
 * holds the chosen member and `MemberSheets` holds the chosen action: without a member there is no
 * sheet, a member without an action gets the choice of actions, and after that comes the sheet of
 * that action. `onClose` clears the member, which unmounts `MemberSheets` and drops the action
 * with it.
 */
import { CirclePause } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { InitialAvatar, MemberName, useRoomText } from '../RoomManageUiParts.tsx'
import { nameOf } from '../reads.ts'
import type { ManageMember } from '../records.ts'
import { LiftRestrictionSheet } from '../sheets/LiftSheets.tsx'
import { type MemberAction, MemberActionSheet } from '../sheets/MemberActionSheet.tsx'
import {
  BanSheet,
  RemoveMemberConfirm,
  RestrictSheet,
  WarnSheet,
} from '../sheets/SanctionSheets.tsx'
import { MemberSearch } from './MemberSearch.tsx'
import type { ViewProps } from './view-props.ts'

export function ManageMembersView(props: ViewProps) {
  const { t } = useTranslation('rooms')
  // Holds the member's record as it was when the row was pressed; a later refresh of the list does
  // not change what the open sheet is given.
  const [chosen, setChosen] = useState<ManageMember | null>(null)
  return (
    <>
      <MemberSearch
        roomId={props.roomId}
        empty={t('manage.members.empty')}
        row={(member) => (
          <ListRow
            key={member.userId}
            wrap
            chevron={false}
            leading={<InitialAvatar name={nameOf(member)} tint={props.tint} />}
            title={<MemberName name={nameOf(member)} role={member.role} />}
            caption={<Standing member={member} />}
            onClick={() => setChosen(member)}
          />
        )}
      />
      {chosen && <MemberSheets {...props} member={chosen} onClose={() => setChosen(null)} />}
    </>
  )
}

function Standing({ member }: { member: ManageMember }) {
  const { t, day, digits, stamp } = useRoomText()
  // A count of zero puts `false` among the parts instead of a text. `count` lets i18next choose
  // the plural form, while `num` carries the digits to show.
  const { joinedAt, warningCount, openReportCount, restriction } = member
  return (
    <>
      <DotJoined
        parts={[
          joinedAt && t('manage.members.joined', { date: day(joinedAt) }),
          warningCount > 0 &&
            t('manage.members.warnings', { count: warningCount, num: digits(warningCount) }),
          openReportCount > 0 &&
            t('manage.members.openReports', {
              count: openReportCount,
              num: digits(openReportCount),
            }),
        ]}
      />
      {restriction && (
        <span className="flex items-center gap-1 font-medium text-warning-text">
          <CirclePause aria-hidden="true" size={16} className="flex-none" />
          {t('manage.members.pausedUntil', { when: stamp(restriction.until) })}
        </span>
      )}
    </>
  )
}

interface MemberSheetsProps extends ViewProps {
  member: ManageMember
  onClose: () => void
}

/** One sheet at a time about one member; each begins empty. */
function MemberSheets({ myRole, member, ...rest }: MemberSheetsProps) {
  const [action, setAction] = useState<MemberAction | null>(null)
  const { userId, role } = member
  // `myRole` is split off from `rest`, as only the choice of actions takes it; the other sheets
  // get the member cut down to a `target`.
  const sheet = { ...rest, target: { userId, role, name: nameOf(member) } }
  switch (action) {
    case 'warn':
      return <WarnSheet {...sheet} />
    case 'restrict':
      return <RestrictSheet {...sheet} />
    case 'lift':
      return <LiftRestrictionSheet {...sheet} />
    case 'remove':
      // Only the action changes here, so the member stays chosen and the ban sheet takes the place
      // of the removal.
      return <RemoveMemberConfirm {...sheet} onBanInstead={() => setAction('ban')} />
    case 'ban':
      return <BanSheet {...sheet} />
    default:
      return <MemberActionSheet {...rest} myRole={myRole} member={member} onPick={setAction} />
  }
}
