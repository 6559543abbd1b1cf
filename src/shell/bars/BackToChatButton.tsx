import { MessageCircle } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { chatJumpStore } from '#core/conversation/chat-jump-store.ts'
import { leaveThroughHistory } from '#core/navigation/back-stack.ts'
import { isAssistantPagePath } from '#lib/messages/assistant-pages.ts'
import '../texts.ts'

interface BackToChatButtonProps {
  /** Shares the bar with another button: on a phone, both in words would break the page's title. */
  short?: boolean
}

/** Leads from a page that the assistant can have opened back to its message. */
export function BackToChatButton({ short = false }: BackToChatButtonProps) {
  const { t } = useTranslation('chat')
  const { pathname } = useLocation()
  const navigate = useNavigate()
  if (!isAssistantPagePath(pathname)) return null

  const goBack = () => {
    const steps = chatJumpStore.getState().takeReturn()
    if (steps === undefined) void navigate('/', { replace: true })
    else leaveThroughHistory(() => void navigate(steps))
  }
  return (
    <button
      type="button"
      data-testid="back-to-chat"
      aria-label={t('openPage.backToChatLabel')}
      onClick={goBack}
      className="qu-hit me-2 inline-flex h-9 flex-none items-center gap-1.5 rounded-pill border border-sage-border bg-sage-tint px-3.5 text-small font-semibold text-sage-text"
    >
      <MessageCircle aria-hidden="true" size={18} />
      <span className={short ? 'hidden small:inline' : ''}>{t('openPage.backToChat')}</span>
    </button>
  )
}
