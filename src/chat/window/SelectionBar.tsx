import { Forward, X } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import { localizeDigits } from '#ui/time/format.ts'

const BUTTON =
  'grid size-tap flex-none place-items-center rounded-field text-heading transition-colors duration-fast hover:bg-cream-warm disabled:pointer-events-none disabled:opacity-45'

/** Takes the header's place while messages are being picked. */
export function SelectionBar({ onForward }: { onForward: () => void }) {
  const { t, i18n } = useTranslation('chat')
  const count = useChatUiStore((state) => state.selectedMessageIds.length)
  const exitSelection = useChatUiStore((state) => state.exitSelection)
  return (
    <div className="flex min-h-[3.75rem] flex-none items-center gap-2 border-b border-hairline bg-sage-tint px-2 pt-safe-top wide:px-4">
      <button
        type="button"
        aria-label={t('selection.exit')}
        onClick={exitSelection}
        className={BUTTON}
      >
        <X aria-hidden="true" size={24} />
      </button>
      <p aria-live="polite" className="min-w-0 flex-1 font-semibold text-heading">
        {t('selection.count', { count, num: localizeDigits(count, i18n.language) })}
      </p>
      <button
        type="button"
        aria-label={t('selection.forward')}
        disabled={count === 0}
        onClick={onForward}
        className={BUTTON}
      >
        <Forward aria-hidden="true" size={22} className="rtl:-scale-x-100" />
      </button>
    </div>
  )
}
