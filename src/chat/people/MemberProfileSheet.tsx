import { MessageCircle, Phone, Settings, Video } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { useIdentityMe } from '#core/cache/identity.ts'
import { type CallKind, useStartCall } from '#core/live/call-slot.ts'
import { accountDisplayName } from '#core/people/account-name.ts'
import { rememberContact } from '#core/people/contact-names.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import type { ConversationParticipant } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { directConversationId } from '#lib/messages/conversation-ids.ts'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { Sheet, SheetContent, SheetDescription, SheetTitle } from '#ui/overlays/Sheet.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { ActionTile } from './ActionTile.tsx'
import { memberName } from './member-name.ts'
import { UserHandle } from './UserHandle.tsx'
import { usePersonHandle } from './use-person-handle.ts'
import { useWriteToPerson } from './use-write-to-person.ts'
import '../details/texts.ts'

interface MemberProfileSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** The sheet shows nothing without one. */
  member: ConversationParticipant | null | undefined
  role?: 'owner' | 'admin' | 'member'
  /** Called right before the sheet leads elsewhere, so that what lies below can close, too. */
  onBeforeNavigate?: () => void
}

type ProfileProps = Pick<MemberProfileSheetProps, 'role'> & {
  member: ConversationParticipant
  /** Closes the sheet and what lies below it. */
  leave: () => void
}

/** Who a member of a group is, and how to reach them alone. */
export function MemberProfileSheet(props: MemberProfileSheetProps) {
  const { open, onOpenChange, member, role, onBeforeNavigate } = props
  const leave = () => {
    onOpenChange(false)
    onBeforeNavigate?.()
  }
  return (
    <Sheet open={open && Boolean(member)} onOpenChange={onOpenChange}>
      <SheetContent className="w-full small:max-w-[24rem]">
        {member && <Profile member={member} role={role} leave={leave} />}
      </SheetContent>
    </Sheet>
  )
}

function Profile({ member, role, leave }: ProfileProps) {
  const { t } = useTranslation('chat')
  const { userId } = member
  const ownUserId = useAuthStore((state) => state.userId)
  const isMe = userId === ownUserId
  const ownName = accountDisplayName(useIdentityMe().data)
  const handle = usePersonHandle(userId)
  const picture = useAssetUrl(member.avatarUrl)
  const name = isMe ? displayNameFor({ name: ownName || t('profile.you') }) : memberName(member)

  return (
    <div className="flex flex-col items-center pt-10 text-center">
      <SheetTitle className="sr-only">
        {isMe ? t('profile.yourProfile') : t('profile.memberProfile', { name })}
      </SheetTitle>
      <SheetDescription className="sr-only">{t('profile.sheetDescription')}</SheetDescription>
      <PersonAvatar size={92} name={name} src={picture} />
      <p className="mt-3 max-w-full text-display font-bold text-heading [overflow-wrap:anywhere]">
        <bdi>{name}</bdi>
      </p>
      <UserHandle username={handle} className="mt-1" />
      {isMe && <p className="mt-1 text-small text-text-muted">{t('profile.thisIsYou')}</p>}
      {(role === 'owner' || role === 'admin') && (
        <Badge tone="sage" className="mt-2">
          {t(role === 'owner' ? 'profile.groupOwner' : 'profile.groupAdmin')}
        </Badge>
      )}
      <div className="mt-6 w-full">
        {isMe && <OwnSettings leave={leave} />}
        {!isMe && ownUserId && (
          <WaysToReach member={member} handle={handle} ownUserId={ownUserId} leave={leave} />
        )}
      </div>
    </div>
  )
}

function OwnSettings({ leave }: Pick<ProfileProps, 'leave'>) {
  const { t } = useTranslation('chat')
  const navigate = useNavigate()
  return (
    <ListGroup>
      <ListRow
        icon={<Settings />}
        title={t('profile.yourSettings')}
        onClick={() => {
          leave()
          void navigate('/settings')
        }}
      />
    </ListGroup>
  )
}

interface WaysToReachProps extends Pick<ProfileProps, 'member' | 'leave'> {
  handle: string | null
  ownUserId: string
}

function WaysToReach({ member, handle, ownUserId, leave }: WaysToReachProps) {
  const { t } = useTranslation('chat')
  const writeTo = useWriteToPerson(ownUserId)
  const startCall = useStartCall()
  const [starting, setStarting] = useState<CallKind | null>(null)
  const { userId, name } = member

  async function call(kind: CallKind): Promise<void> {
    if (!startCall || starting) return
    setStarting(kind)
    rememberContact(userId, { username: handle, displayName: name })
    const conversationId = directConversationId(ownUserId, userId)
    try {
      if (await startCall({ conversationId, kind })) leave()
    } finally {
      setStarting(null)
    }
  }

  const labelOf = (kind: CallKind, label: string) =>
    starting === kind ? t('profile.calling') : label
  return (
    <div className="flex gap-2">
      <ActionTile
        icon={<MessageCircle />}
        label={t('profile.message')}
        onPress={() => writeTo(member, handle, leave)}
      />
      {startCall && (
        <>
          <ActionTile
            icon={<Phone />}
            label={labelOf('audio', t('profile.voiceCall'))}
            isDisabled={starting !== null}
            onPress={() => void call('audio')}
          />
          <ActionTile
            icon={<Video />}
            label={labelOf('video', t('profile.videoCall'))}
            isDisabled={starting !== null}
            onPress={() => void call('video')}
          />
        </>
      )}
    </div>
  )
}
