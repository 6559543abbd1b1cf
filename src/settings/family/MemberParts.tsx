import { type ComponentProps, useId } from 'react'
import { useTranslation } from 'react-i18next'
import { FAMILY_LABEL_MAX, type FamilyMember } from '#account/family/family-records.ts'
import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import { Avatar, AvatarFallback } from '#ui/avatar/Avatar.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { fieldInputClass } from '#ui/controls/field-classes.ts'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { familyMemberInitials, memberDisplayName } from './member-names.ts'

interface MemberRowProps extends Pick<ComponentProps<typeof ListRow>, 'onClick' | 'className'> {
  member: FamilyMember
}

/** Who a member is, and whether they have accepted. */
export function MemberRow({ member, ...rest }: MemberRowProps) {
  const { t } = useTranslation('family')
  return (
    <ListRow
      {...rest}
      wrap
      leading={
        <Avatar>
          <AvatarFallback>
            {familyMemberInitials(memberDisplayName(member) ?? member.label)}
          </AvatarFallback>
        </Avatar>
      }
      title={
        <span className="flex flex-wrap items-center gap-x-2">
          <bdi>{member.label}</bdi>
          {member.status === 'invited' && <Badge tone="muted">{t('members.pending')}</Badge>}
        </span>
      }
      caption={<FamilyMemberCaption member={member} />}
    />
  )
}

function FamilyMemberCaption({ member }: { member: FamilyMember }) {
  const { t } = useTranslation('family')
  const { username, relation } = member
  const name = memberDisplayName(member)
  return (
    <DotJoined
      parts={[
        name && <bdi key="name">{name}</bdi>,
        username && <Username key="username" username={username} />,
        relation && t(`members.relation.${relation}`),
      ]}
    />
  )
}

export function Username({ username }: { username: string }) {
  return <bdi dir="ltr">@{username}</bdi>
}

interface LabelFieldProps extends Omit<ComponentProps<'input'>, 'onChange'> {
  label: string
  hint?: string
  onChange: (text: string) => void
}

/** The field for the name by which the assistant is to know somebody. */
export function LabelField({ label, hint, onChange, ...rest }: LabelFieldProps) {
  const id = useId()
  return (
    <div className="flex flex-col gap-1.5">
      <FieldLabel htmlFor={id}>{label}</FieldLabel>
      <input
        {...rest}
        id={id}
        dir={rest.value ? 'auto' : undefined}
        aria-describedby={hint && `${id}-hint`}
        autoComplete="off"
        autoCorrect="off"
        maxLength={FAMILY_LABEL_MAX}
        onChange={(event) => onChange(withoutDirectionOverrides(event.target.value))}
        className={fieldInputClass()}
      />
      {hint && <FieldHint id={`${id}-hint`}>{hint}</FieldHint>}
    </div>
  )
}
