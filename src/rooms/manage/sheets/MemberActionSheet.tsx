/*
 * Offers what can be done about one member, according to the viewer's rank and the member's
 * present state. Sanctions are only reported through `onPick`, and the caller carries on from
 * there, whereas roles are given and taken away from within this sheet. A viewer who may not act
 * on the member sees the name and an explanation instead of the entries.
 */
import {
  Ban,
  CirclePause,
  CirclePlay,
  type LucideIcon,
  ShieldCheck,
  ShieldOff,
  TriangleAlert,
  UserCheck,
  UserMinus,
} from 'lucide-react'
import { useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { isKeyOf } from '#lib/look-up.ts'
import { canManageCohosts, canModerateMember, isFullStaff } from '#lib/room-rank.ts'
import { ListRow } from '#ui/lists/ListRow.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
  sheetBodyClass,
} from '#ui/overlays/Sheet.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { MemberLine } from '../RoomManageUiParts.tsx'
import { nameOf } from '../reads.ts'
import type { ManageMember } from '../records.ts'
import type { ViewProps } from '../views/view-props.ts'
import { GIVEN_ROLES, RemoveRoleConfirm, useAddRole } from './RoleSheets.tsx'

/**
 * Each value also completes a `manage.act.` translation key, so a new action needs a text of that
 * name.
 */
export type MemberAction = 'warn' | 'restrict' | 'lift' | 'remove' | 'ban'

interface MemberActionSheetProps extends ViewProps {
  member: ManageMember
  onClose: () => void
  onPick: (action: MemberAction) => void
}

/** What the viewer's rank lets them do about one member. It is open for as long as it is drawn. */
export function MemberActionSheet(props: MemberActionSheetProps) {
  const { myRole, member, tint, onClose, onPick } = props
  const { t } = useTranslation('rooms')
  const name = nameOf(member)
  // Decides everything below the name. When it is false, `RoleEntries` isn't mounted either, so
  // its own rank checks only narrow what this one has let through.
  const canAct = canModerateMember(myRole, member.role)
  const entry = (action: MemberAction, icon: LucideIcon, danger = false) => (
    <Entry
      icon={icon}
      danger={danger}
      label={t(`manage.act.${action}`)}
      onClick={() => onPick(action)}
    />
  )
  // Title and description are there in both cases, since the dialog takes its accessible name and
  // description from them. The title is hidden from sight because `MemberLine` shows the name, and
  // the description becomes visible only when it has to explain why there are no entries. A member
  // with a restriction gets `lift` in place of `restrict`, never both.
  return (
    <Sheet open onOpenChange={onClose}>
      <SheetContent side="bottom" className={bottomSheetClass}>
        <SheetGrab />
        <SheetTitle className="sr-only">{name}</SheetTitle>
        <div className="flex-none pb-3 pe-tap text-lead">
          <MemberLine name={name} role={member.role} tint={tint} />
        </div>
        <SheetDescription className={canAct ? 'sr-only' : 'pb-2'}>
          {t(canAct ? 'manage.rows.membersSub' : 'manage.members.upwardBody')}
        </SheetDescription>
        {canAct && (
          <div className={sheetBodyClass}>
            <div className={GROUP}>
              {entry('warn', TriangleAlert)}
              {member.restriction ? entry('lift', CirclePlay) : entry('restrict', CirclePause)}
            </div>
            <RoleEntries {...props} />
            <div className={GROUP}>
              {entry('remove', UserMinus, true)}
              {entry('ban', Ban, true)}
            </div>
          </div>
        )}
      </SheetContent>
    </Sheet>
  )
}

/**
 * Used by the component above, which works because the constant is read at render time, after the
 * module has been evaluated.
 */
const GROUP = 'border-t border-hairline py-1'

function RoleEntries({ roomId, myRole, member, tint, onClose }: MemberActionSheetProps) {
  const { t } = useTranslation('rooms')
  const id = useId()
  // The confirmation opens on top of this sheet. Closing it only resets this flag, while a
  // completed removal calls `onClose` and ends the whole sheet.
  const [isRemoving, setRemoving] = useState(false)
  const { busy, addRole } = useAddRole(roomId, onClose)
  const hasGivenRole = isKeyOf(GIVEN_ROLES, member.role)
  // A member with a role sees this section only if the role is one of `GIVEN_ROLES`, and then it
  // offers removal. For a member without a role, the viewer must pass `isFullStaff`, and then it
  // offers the roles to add.
  if (member.role ? !hasGivenRole : !isFullStaff(myRole)) return null

  // Adding calls `addRole` at once, with no second question. `busy` disables both entries
  // meanwhile, so another press can't start a second write.
  const adding = (role: keyof typeof GIVEN_ROLES, icon: LucideIcon) => (
    <Entry
      icon={icon}
      label={t(GIVEN_ROLES[role].label)}
      disabled={busy}
      onClick={() => addRole(role, member.userId)}
    />
  )
  // A viewer who passes `isFullStaff` but not `canManageCohosts` is offered the moderator role
  // alone.
  return (
    <section aria-labelledby={id} className={GROUP}>
      <Eyebrow id={id} className="px-1 pb-1 pt-2">
        {t('manage.act.role')}
      </Eyebrow>
      {hasGivenRole ? (
        <Entry
          icon={ShieldOff}
          label={t('manage.rolesView.remove')}
          onClick={() => setRemoving(true)}
        />
      ) : (
        <>
          {canManageCohosts(myRole) && adding('cohost', ShieldCheck)}
          {adding('moderator', UserCheck)}
        </>
      )}
      {isRemoving && (
        <RemoveRoleConfirm
          roomId={roomId}
          tint={tint}
          member={member}
          onClose={() => setRemoving(false)}
          onRemoved={onClose}
        />
      )}
    </section>
  )
}

interface EntryProps {
  icon: LucideIcon
  label: string
  danger?: boolean
  disabled?: boolean
  onClick: () => void
}

/**
 * `button` carries `disabled` and `onClick`. It is spread first, so the look fixed here wins over
 * anything passed in.
 */
function Entry({ icon: Icon, label, danger, ...button }: EntryProps) {
  return (
    <ListRow
      {...button}
      chevron={false}
      tone={danger ? 'danger' : 'default'}
      leading={<Icon size={20} className={danger ? 'text-error-text' : 'text-text-secondary'} />}
      title={label}
      className="min-h-[3.25rem] rounded-sm px-1"
    />
  )
}
