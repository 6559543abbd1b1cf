import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '#core/session/page-session.ts'
import type { JumpToMatch } from '../../window/chat-window-props.ts'
import { DetailsSheet } from '../DetailsSheet.tsx'
import { ConversationSearch } from '../search/ConversationSearch.tsx'
import { useOpenings } from '../use-openings.ts'
import { GroupPage, type GroupPageProps } from './GroupPage.tsx'

interface GroupDetailsSheetProps extends Omit<GroupPageProps, 'close' | 'openSearch'> {
  open: boolean
  onOpenChange: (open: boolean) => void
  onJumpToMessage?: JumpToMatch
}

/** Everything about a group or a channel, for its members and for those who look after it. */
export function GroupDetailsSheet(props: GroupDetailsSheetProps) {
  return <GroupSheet key={useOpenings(props.open)} {...props} />
}

function GroupSheet(props: GroupDetailsSheetProps) {
  const { open, onOpenChange, onJumpToMessage, ...group } = props
  const { conversation } = group
  const { t } = useTranslation('chat')
  const ownUserId = useAuthStore((state) => state.userId)
  const [isSearching, setSearching] = useState(false)
  const toMain = () => setSearching(false)
  const close = () => onOpenChange(false)
  return (
    <DetailsSheet
      open={open}
      onOpenChange={onOpenChange}
      onBack={isSearching ? toMain : undefined}
      title={t('group.title')}
      description={t('group.sheetDescription')}
      hidesBar={isSearching}
    >
      {/* The page stays during a search, and with it what was typed and picked there. */}
      <div hidden={isSearching} className="min-h-0 flex-1 overflow-y-auto overscroll-contain">
        <GroupPage {...group} close={close} openSearch={() => setSearching(true)} />
      </div>
      {isSearching && (
        <ConversationSearch
          conversationId={conversation.conversationId}
          currentUserId={ownUserId}
          peerName={conversation.title ?? ''}
          onBack={toMain}
          onJumpToMessage={(...match) => {
            toMain()
            close()
            onJumpToMessage?.(...match)
          }}
        />
      )}
    </DetailsSheet>
  )
}
