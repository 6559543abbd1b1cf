import { MessageCircle } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { featureFlags } from '#core/config/feature-flags.ts'
import { addTexts } from '#core/language/language.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import en from '#i18n/rooms/member.en.ts'
import fa from '#i18n/rooms/member.fa.ts'
import { isRoomStaffRole } from '#lib/room-rank.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
} from '#ui/overlays/Sheet.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { memberName } from './member-name.ts'
import { UserHandle } from './UserHandle.tsx'
import { usePersonHandle } from './use-person-handle.ts'
import { useWriteToPerson } from './use-write-to-person.ts'

addTexts('rooms', { en, fa })

interface RoomMember {
  userId: string
  /** May be empty. */
  name?: string | null
  avatarUrl?: string | null
  /** Most members have none. */
  role?: string | null
}

interface RoomMemberProfileSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  /** The sheet shows nothing without one. */
  member: RoomMember | null | undefined
  /** Called right before the sheet leads elsewhere, so that what lies below can close, too. */
  onBeforeNavigate?: () => void
}

/** Who somebody in a room is. */
export function RoomMemberProfileSheet(props: RoomMemberProfileSheetProps) {
  const { open, onOpenChange, member, onBeforeNavigate } = props
  const leave = () => {
    onOpenChange(false)
    onBeforeNavigate?.()
  }
  return (
    <Sheet open={open && Boolean(member)} onOpenChange={onOpenChange}>
      <SheetContent side="bottom" className={bottomSheetClass}>
        <SheetGrab />
        {member && <Profile member={member} leave={leave} />}
      </SheetContent>
    </Sheet>
  )
}

interface ProfileProps {
  member: RoomMember
  /** Closes the sheet and what lies below it. */
  leave: () => void
}

function Profile({ member, leave }: ProfileProps) {
  const { t } = useTranslation('rooms')
  const { userId, role } = member
  const ownUserId = useAuthStore((state) => state.userId)
  const handle = usePersonHandle(userId)
  const picture = useAssetUrl(member.avatarUrl)
  const name = memberName(member)
  const isMe = userId === ownUserId
  return (
    <div className="flex flex-col items-center text-center">
      <NameFace size={92} name={name} src={picture} />
      <SheetTitle className="mt-3 max-w-full text-display [overflow-wrap:anywhere]">
        <bdi>{name}</bdi>
      </SheetTitle>
      <SheetDescription className="sr-only">{t('memberProfile.a11y')}</SheetDescription>
      <UserHandle username={handle} className="mt-1" />
      {role && (
        <Badge tone="sage" className="mt-2">
          {isRoomStaffRole(role) ? t(`memberProfile.role.${role}`) : role}
        </Badge>
      )}
      {isMe && <p className="mt-2 text-small text-text-muted">{t('memberProfile.you')}</p>}
      {!isMe && ownUserId && !featureFlags.assistantShell() && (
        <WayToWrite member={member} handle={handle} ownUserId={ownUserId} leave={leave} />
      )}
    </div>
  )
}

interface WayToWriteProps extends ProfileProps {
  handle: string | null
  ownUserId: string
}

function WayToWrite({ member, handle, ownUserId, leave }: WayToWriteProps) {
  const { t } = useTranslation('rooms')
  const writeTo = useWriteToPerson(ownUserId)
  return (
    <>
      <AppButton
        variant="brand"
        size="lg"
        block
        className="mt-6"
        onClick={() => writeTo(member, handle, leave)}
      >
        <MessageCircle aria-hidden="true" size={20} />
        {t('memberProfile.message')}
      </AppButton>
      <p className="mt-3 text-small text-text-muted">{t('memberProfile.noCallNote')}</p>
    </>
  )
}
