import { Timer } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { IconButton } from '#ui/controls/IconButton.tsx'

interface TimerButtonProps {
  /** The next message will disappear. */
  isOn: boolean
  onOpen: () => void
}

export function TimerButton({ isOn, onOpen }: TimerButtonProps) {
  const { t } = useTranslation('chat')
  return (
    <IconButton
      aria-label={t('composer.expireTimerAria')}
      aria-haspopup="dialog"
      aria-pressed={isOn}
      onClick={onOpen}
      className={`rounded-pill ${isOn ? 'text-sage-text' : 'text-text-muted'}`}
    >
      <span className={`grid size-9 place-items-center rounded-pill ${isOn ? 'bg-sage-tint' : ''}`}>
        <Timer aria-hidden="true" size={22} />
      </span>
    </IconButton>
  )
}
