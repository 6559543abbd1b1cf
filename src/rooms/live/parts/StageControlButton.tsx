import type { ReactNode } from 'react'
import { liveTheme } from '../../rules/live-theme.ts'

interface StageControlButtonProps {
  icon: ReactNode
  label: string
  onPress: () => void
  danger?: boolean
  active?: boolean
  disabled?: boolean
}

/** One of the round keys at the foot of a stage. */
export function StageControlButton({
  icon,
  label,
  onPress,
  danger,
  active,
  disabled,
}: StageControlButtonProps) {
  const quiet = `${liveTheme.pill} group-hover:bg-live-pill-hover`
  const look = danger ? liveTheme.dangerBg : active ? 'bg-live-text text-live-page' : quiet
  return (
    <button
      type="button"
      disabled={disabled}
      onClick={onPress}
      className={`group flex min-w-0 max-w-[5.5rem] flex-auto flex-col items-center gap-1 rounded-field text-caption disabled:pointer-events-none disabled:opacity-40 ${danger ? liveTheme.dangerText : ''}`}
    >
      <span
        aria-hidden="true"
        className={`grid aspect-square w-[3.25rem] max-w-full place-items-center rounded-pill transition-colors duration-fast sideways:w-tap [&_svg]:size-[22px] ${look}`}
      >
        {icon}
      </span>
      <span className="max-w-full truncate">{label}</span>
    </button>
  )
}
