import { Ban, Crown, EllipsisVertical, Hand, Mic, MicOff, ShieldCheck } from 'lucide-react'
import { Fragment, memo } from 'react'
import { displayNameFor } from '#core/people/display-name.ts'
import { isolated } from '#lib/direction-overrides.ts'
import type { ConferenceParticipant } from '#live/conference.ts'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#ui/controls/DropdownMenu.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { callAvatarColours } from '../../tables.ts'
import { useConferenceTexts } from '../texts.ts'
import { type ConferenceRole, groupOf, isLeader, type Moderation, optionsFor } from './roles.ts'

export function Face({ person }: { person: { userId: string; name: string; avatar?: string } }) {
  return (
    <PersonAvatar
      name={displayNameFor(person)}
      src={useAssetUrl(person.avatar)}
      size={34}
      style={callAvatarColours(person.userId)}
    />
  )
}

function ConferenceRoleBadge({ role, className }: { role: ConferenceRole; className: string }) {
  const { t } = useConferenceTexts()
  if (!isLeader(role)) return null
  const Icon = role === 'host' ? Crown : ShieldCheck
  const label = t(`conference.roleNames.${role}`)
  return <Icon role="img" aria-label={label} size={16} className={`flex-none ${className}`} />
}

interface PersonProps {
  person: ConferenceParticipant
  isSelf: boolean
}

/** A person's name, with the mark of their role. */
export function PersonName({ person, isSelf, tint }: PersonProps & { tint: string }) {
  const { t } = useConferenceTexts()
  return (
    <>
      <ConferenceRoleBadge role={person.role} className={tint} />
      <bdi className="truncate">{displayNameFor(person)}</bdi>
      {isSelf && <span className="flex-none">{t('conference.youSuffix')}</span>}
    </>
  )
}

export function MicrophoneMark({ isMuted, className }: { isMuted: boolean; className?: string }) {
  const { t } = useConferenceTexts()
  const Icon = isMuted ? MicOff : Mic
  const label = t(isMuted ? 'conference.marks.muted' : 'conference.marks.live')
  return <Icon role="img" aria-label={label} size={16} className={className} />
}

export function HandMark({ className }: { className?: string }) {
  const { t } = useConferenceTexts()
  return <Hand role="img" aria-label={t('conference.marks.hand')} size={16} className={className} />
}

interface PersonMenuProps {
  person: ConferenceParticipant
  /** Whether the viewer is a host, not the person. */
  isHost: boolean
  moderation: Moderation
  className?: string
}

export function PersonMenu({ person, isHost, moderation, className }: PersonMenuProps) {
  const { t } = useConferenceTexts()
  const label = t('conference.optionsFor', { name: isolated(displayNameFor(person)) })
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <IconButton aria-label={label} className={className}>
          <EllipsisVertical aria-hidden="true" size={18} />
        </IconButton>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {optionsFor(person, isHost, moderation).map((group, index) => (
          <Fragment key={group[0]?.name}>
            {index > 0 && <hr className="my-1 border-hairline" />}
            {group.map(({ name, run }) => (
              <DropdownMenuItem
                key={name}
                variant={name === 'block' ? 'destructive' : 'default'}
                onSelect={() => run(person.userId)}
              >
                {t(`conference.menu.${name}`)}
              </DropdownMenuItem>
            ))}
          </Fragment>
        ))}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

interface PersonRowProps extends PersonProps, Omit<PersonMenuProps, 'className'> {
  canManage: boolean
}

export const PersonRow = memo(function PersonRow({ isSelf, canManage, ...menu }: PersonRowProps) {
  const { t } = useConferenceTexts()
  const { person } = menu
  const { isBlocked, isMuted } = person
  return (
    <div className="flex min-h-12 items-center gap-2.5 text-small [&>svg]:flex-none">
      <Face person={person} />
      <span className="flex min-w-0 flex-1 flex-wrap items-center gap-x-1.5 font-medium">
        <PersonName person={person} isSelf={isSelf} tint="text-honey-deep" />
      </span>
      {isBlocked && (
        <Ban
          role="img"
          aria-label={t('conference.marks.blocked')}
          size={16}
          className="text-error-text"
        />
      )}
      {person.isHandRaised && <HandMark className="text-honey-deep" />}
      {!isBlocked && groupOf(person.role) !== 'listener' && (
        <MicrophoneMark
          isMuted={isMuted}
          className={isMuted ? 'text-error-text' : 'text-text-muted'}
        />
      )}
      {canManage && (isSelf ? <span className="w-tap flex-none" /> : <PersonMenu {...menu} />)}
    </div>
  )
})
