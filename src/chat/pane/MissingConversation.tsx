import { MessageCircleOff, UserMinus } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { BackButton } from '#ui/controls/BackButton.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import type { MissingState } from './use-addressed-conversation.ts'

interface MissingConversationProps {
  state: MissingState
  onRetry: () => void
}

/** Stands where the conversation of the page's address would be. */
export function MissingConversation({ state, onRetry }: MissingConversationProps) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  const navigate = useNavigate()
  return (
    <div className="flex size-full flex-col pt-safe-top">
      <BackButton
        aria-label={t('page.backToChats')}
        onClick={() => void navigate('/')}
        className="m-2 wide:hidden"
      />
      {state === 'loading' && (
        <p role="status" className="grid flex-1 place-items-center text-text-muted">
          {common('states.loading')}
        </p>
      )}
      {state === 'failed' && <LoadFailedPanel onRetry={onRetry} />}
      {state === 'removed' && (
        <EmptyState
          isPage
          icon={<UserMinus />}
          title={t('page.removedTitle')}
          body={t('page.removedDesc')}
          className="flex-1 justify-center"
        />
      )}
      {state === 'unknown' && (
        <EmptyState
          isPage
          icon={<MessageCircleOff />}
          title={t('page.notFoundTitle')}
          body={t('page.notFoundDesc')}
          className="flex-1 justify-center"
        />
      )}
    </div>
  )
}
