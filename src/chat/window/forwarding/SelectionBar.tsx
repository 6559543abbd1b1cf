import { Forward, X } from 'lucide-react'
import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { useOverlayCloser } from '#ui/overlays/use-overlay-closer.ts'
import { localizeDigits } from '#ui/time/format.ts'
import { selectedOf } from './use-forwarding.ts'

interface SelectionBarProps {
  messages: readonly ChatMessage[]
  onForward: () => void
}

/** Takes the header's place while messages are being picked. Escape or a step back ends it. */
export function SelectionBar({ messages, onForward }: SelectionBarProps) {
  const { t, i18n } = useTranslation('chat')
  const selectedIds = useChatUiStore((state) => state.selectedMessageIds)
  const count = selectedOf(messages, selectedIds).length
  const exitSelection = useChatUiStore((state) => state.exitSelection)
  const isOnTop = useOverlayCloser(true, exitSelection)
  useEffect(() => {
    const leave = ({ key, defaultPrevented }: KeyboardEvent) => {
      // The key may just have closed a sheet that is gone already.
      if (key === 'Escape' && !defaultPrevented && isOnTop()) exitSelection()
    }
    document.addEventListener('keydown', leave)
    return () => document.removeEventListener('keydown', leave)
  }, [isOnTop, exitSelection])
  return (
    <div className="flex min-h-[3.75rem] flex-none items-center gap-2 border-b border-hairline bg-sage-tint px-2 pt-safe-top wide:px-4">
      <IconButton aria-label={t('selection.exit')} onClick={exitSelection}>
        <X aria-hidden="true" size={24} />
      </IconButton>
      <p aria-live="polite" className="min-w-0 flex-1 font-semibold text-heading">
        {t('selection.count', { count, num: localizeDigits(count, i18n.language) })}
      </p>
      <IconButton aria-label={t('selection.forward')} disabled={count === 0} onClick={onForward}>
        <Forward aria-hidden="true" size={22} className="rtl:-scale-x-100" />
      </IconButton>
    </div>
  )
}
