import { Bell, BellOff, Images, MessageCircle, Phone, Search, Video } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { type CallKind, useStartCall } from '#core/live/call-slot.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import type { MuteState } from '#realtime/conversations/conversations-client.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { ActionTile } from '../people/ActionTile.tsx'
import { GroupExit } from './GroupExit.tsx'
import { GroupIdentity } from './GroupIdentity.tsx'
import { GroupMembers } from './GroupMembers.tsx'
import { GroupSettings } from './GroupSettings.tsx'
import { isGroupAdmin } from './group-roles.ts'
import { MuteSheet } from './MuteSheet.tsx'
import { muteUntilText } from './mute-text.ts'
import { useMuteState } from './use-mute-state.ts'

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
  const mute = useMuteState(conversation.conversationId)
  const shared = { conversation, ownUserId, isAdmin }
  return (
    <div className="space-y-6 px-4 pb-[calc(var(--qu-safe-bottom)+1.5rem)]">
      <GroupIdentity {...shared} isMuted={mute?.muted === true} />
      <WaysToReach
        write={close}
        call={(kind) => {
          close()
          onStartCall?.(kind)
        }}
      />
      <SearchAndNotices conversation={conversation} mute={mute} openSearch={openSearch} />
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
      <GroupExit
        {...shared}
        onExited={() => {
          close()
          onExited?.()
        }}
      />
    </div>
  )
}

interface WaysToReachProps {
  write: () => void
  call: (kind: CallKind) => void
}

function WaysToReach({ write, call }: WaysToReachProps) {
  const { t } = useTranslation('details')
  const canCall = useStartCall() !== null
  return (
    <div className="flex gap-2">
      <ActionTile icon={<MessageCircle />} label={t('actMessage')} onPress={write} />
      {canCall && (
        <>
          <ActionTile icon={<Phone />} label={t('actVoice')} onPress={() => call('audio')} />
          <ActionTile icon={<Video />} label={t('actVideo')} onPress={() => call('video')} />
        </>
      )}
    </div>
  )
}

interface SearchAndNoticesProps extends Pick<GroupPageProps, 'conversation' | 'openSearch'> {
  mute: MuteState | undefined
}

function SearchAndNotices({ conversation, mute, openSearch }: SearchAndNoticesProps) {
  const { t, i18n } = useTranslation('details')
  const { t: chat } = useTranslation('chat')
  const [isMuteOpen, setMuteOpen] = useState(false)
  const muted = muteUntilText(mute?.muted, mute?.muteUntil, t, i18n.language)
  return (
    <>
      <ListGroup variant="list">
        <ListRow icon={<Search />} title={t('searchRow')} onClick={openSearch} />
        <ListRow
          icon={muted ? <BellOff /> : <Bell />}
          title={t('notifRow')}
          caption={
            <span className={muted ? 'font-semibold text-teal' : undefined}>
              {muted ?? t('notifOn')}
            </span>
          }
          onClick={() => setMuteOpen(true)}
        />
      </ListGroup>
      <MuteSheet
        open={isMuteOpen}
        onOpenChange={setMuteOpen}
        conversationId={conversation.conversationId}
        peerName={conversation.title || chat('window.fallbackGroup')}
        mute={mute}
      />
    </>
  )
}
