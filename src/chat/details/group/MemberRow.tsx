import { EllipsisVertical, ShieldCheck, ShieldOff, UserMinus } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import { ConversationAdminApi } from '#realtime/people/conversation-admin.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#ui/controls/DropdownMenu.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { useInView } from '../use-in-view.ts'
import type { GroupMember } from './group-members.ts'
import { memberRights } from './group-roles.ts'
import type { GroupChanging } from './use-group-change.ts'

interface MemberRowProps extends MemberMenuProps {
  openProfile: () => void
}

export function MemberRow(props: MemberRowProps) {
  const { member, ownUserId, openProfile } = props
  const { person, role, name, username } = member
  const { t } = useTranslation('chat')
  const isMe = person.userId === ownUserId
  const [ref, isNear] = useInView({ rootMargin: '300px' })
  const picture = useAssetUrl(isNear ? person.avatarUrl : null)
  return (
    <div ref={ref} className="flex items-center">
      <button
        type="button"
        aria-label={isMe ? t('group.viewYourProfile') : t('group.viewProfile', { name })}
        onClick={openProfile}
        className="flex min-h-[3.75rem] min-w-0 flex-1 items-center gap-3 py-2 pe-2 ps-4 text-start last:pe-4 transition-colors duration-fast -outline-offset-2 hover:bg-page"
      >
        <NameFace name={name} src={picture} tone={isMe ? 'neutral' : 'sage'} />
        <span className="min-w-0 flex-1">
          <span className="flex min-w-0 gap-1 font-medium leading-tight">
            <bdi className="truncate">{name}</bdi>
            {isMe && <span className="flex-none text-text-muted">{t('group.you')}</span>}
          </span>
          {username && (
            <span className="qu-cut text-small text-text-muted">
              <bdi dir="ltr">@{username}</bdi>
            </span>
          )}
        </span>
        {role !== 'member' && <Badge tone="sage">{t('group.admin')}</Badge>}
      </button>
      <MemberMenu {...props} />
    </div>
  )
}

interface MemberMenuProps extends GroupChanging {
  member: GroupMember
  conversation: Conversation
  ownUserId: string | null
  askToRemove: () => void
}

/** What the signed-in person may do about a member; nothing when that is nothing. */
function MemberMenu(props: MemberMenuProps) {
  const { member, conversation, ownUserId, changing, isStill, changeGroup, askToRemove } = props
  const { t } = useTranslation('chat')
  const [isOpen, setOpen] = useState(false)
  const { userId } = member.person
  const { name } = member
  const { conversationId } = conversation
  const rights = memberRights(conversation, ownUserId, userId)
  if (!rights.makeAdmin && !rights.removeAdmin && !rights.remove) return null

  const makeAdmin = () =>
    changeGroup({
      to: { [`admin ${userId}`]: true },
      send: () => ConversationAdminApi.grantAdmin(conversationId, userId),
      done: t('group.toastNowAdmin', { name }),
    })
  const removeAdmin = () =>
    changeGroup({
      to: { [`admin ${userId}`]: false },
      send: () => ConversationAdminApi.revokeAdmin(conversationId, userId),
      done: t('group.toastNoLongerAdmin', { name }),
    })
  const isChanging = `admin ${userId}` in changing || `member ${userId}` in changing
  return (
    <DropdownMenu open={isOpen} onOpenChange={(next) => setOpen(next && !isStill)}>
      <DropdownMenuTrigger asChild>
        <IconButton
          aria-label={t('group.actionsFor', { name })}
          // A button that is really disabled would lose the focus that comes back from the menu.
          aria-disabled={isStill}
          className="me-1 text-text-muted aria-disabled:opacity-45"
        >
          {isChanging ? <Spinner /> : <EllipsisVertical aria-hidden="true" size={20} />}
        </IconButton>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {rights.makeAdmin && (
          <DropdownMenuItem onSelect={makeAdmin}>
            <ShieldCheck aria-hidden="true" />
            {t('group.makeAdmin')}
          </DropdownMenuItem>
        )}
        {rights.removeAdmin && (
          <DropdownMenuItem onSelect={removeAdmin}>
            <ShieldOff aria-hidden="true" />
            {t('group.removeAdmin')}
          </DropdownMenuItem>
        )}
        {rights.remove && (
          <DropdownMenuItem variant="destructive" onSelect={askToRemove}>
            <UserMinus aria-hidden="true" />
            {t('group.removeFromGroup')}
          </DropdownMenuItem>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}
