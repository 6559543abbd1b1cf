import { Images } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import type { CallKind } from '#core/live/call-slot.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { SearchAndNotices } from '../SearchAndNotices.tsx'
import { WaysToReach } from '../WaysToReach.tsx'
import { GroupExit } from './GroupExit.tsx'
import { GroupIdentity } from './GroupIdentity.tsx'
import { GroupMembers } from './GroupMembers.tsx'
import { GroupSettings } from './GroupSettings.tsx'
import { isGroupAdmin } from './group-roles.ts'

export interface GroupPageProps {
  conversation: Conversation
  onOpenSharedMedia?: () => void
  /** The person has left the group, or ended it. */
  onExited?: () => void
  onStartCall?: (kind: CallKind) => void
  close: () => void
  openSearch: () => void
}

export function GroupPage(props: GroupPageProps) {
  const { conversation, onOpenSharedMedia, onExited, onStartCall, close, openSearch } = props
  const { t } = useTranslation('chat')
  const ownUserId = useAuthStore((state) => state.userId)
  const isAdmin = isGroupAdmin(conversation, ownUserId)
  const shared = { conversation, ownUserId, isAdmin }
  return (
    <div className="space-y-6 px-4 pb-[calc(var(--qu-safe-bottom)+1.5rem)]">
      <GroupIdentity {...shared} />
      <WaysToReach
        write={close}
        call={(kind) => {
          close()
          onStartCall?.(kind)
        }}
      />
      <SearchAndNotices
        conversationId={conversation.conversationId}
        name={conversation.title || t('window.fallbackGroup')}
        isGroup
        openSearch={openSearch}
      />
      <GroupMembers {...shared} closeSheet={close} />
      <GroupSettings {...shared} />
      <ListGroup variant="list" caption={t('group.sharedMediaHeading')}>
        <ListRow
          icon={<Images />}
          title={t('group.mediaFilesVoice')}
          caption={t('group.everythingShared')}
          onClick={() => onOpenSharedMedia?.()}
        />
      </ListGroup>
      {!conversation.left && (
        <GroupExit
          {...shared}
          onExited={() => {
            close()
            onExited?.()
          }}
        />
      )}
    </div>
  )
}
