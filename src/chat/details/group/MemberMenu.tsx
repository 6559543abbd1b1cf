import { EllipsisVertical, ShieldCheck, ShieldOff, UserMinus } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import { ConversationAdminApi } from '#realtime/people/conversation-admin.ts'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuTrigger,
} from '#ui/controls/DropdownMenu.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import type { GroupMember } from './group-members.ts'
import { memberRights } from './group-roles.ts'
import type { MemberActions } from './use-member-actions.ts'

export interface MemberMenuProps extends MemberActions {
  member: GroupMember
  conversation: Conversation
  ownUserId: string | null
  askToRemove: () => void
}

/** What the signed-in person may do about a member; nothing when that is nothing. */
export function MemberMenu(props: MemberMenuProps) {
  const { member, conversation, ownUserId, runningKey, runMemberAction, askToRemove } = props
  const { t } = useTranslation('chat')
  const [isOpen, setOpen] = useState(false)
  const { userId } = member.person
  const { name } = member
  const { conversationId } = conversation
  const rights = memberRights(conversation, ownUserId, userId)
  if (!rights.makeAdmin && !rights.removeAdmin && !rights.remove) return null

  const makeAdmin = () =>
    runMemberAction(
      `grant:${userId}`,
      () => ConversationAdminApi.grantAdmin(conversationId, userId),
      t('group.toastNowAdmin', { name }),
    )
  const removeAdmin = () =>
    runMemberAction(
      `revoke:${userId}`,
      () => ConversationAdminApi.revokeAdmin(conversationId, userId),
      t('group.toastNoLongerAdmin', { name }),
    )
  const isBusy = runningKey !== null
  const isRunning = runningKey?.slice(runningKey.indexOf(':') + 1) === userId
  return (
    <DropdownMenu open={isOpen} onOpenChange={(next) => setOpen(next && !isBusy)}>
      <DropdownMenuTrigger asChild>
        <IconButton
          aria-label={t('group.actionsFor', { name })}
          // A button that is really disabled would lose the focus that comes back from the menu.
          aria-disabled={isBusy}
          className="me-1 text-text-muted aria-disabled:opacity-45"
        >
          {isRunning ? <Spinner /> : <EllipsisVertical aria-hidden="true" size={20} />}
        </IconButton>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {rights.makeAdmin && (
          <DropdownMenuItem onSelect={() => void makeAdmin()}>
            <ShieldCheck aria-hidden="true" />
            {t('group.makeAdmin')}
          </DropdownMenuItem>
        )}
        {rights.removeAdmin && (
          <DropdownMenuItem onSelect={() => void removeAdmin()}>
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
