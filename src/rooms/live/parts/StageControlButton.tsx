import type { ReactNode } from 'react'
import { SteadyButton } from '#ui/controls/SteadyButton.tsx'
import { liveTheme } from '../../rules/live-theme.ts'

interface StageControlButtonProps {
  icon: ReactNode
  label: string
  /** "On" or "off": all of the label that is shown, or a narrow phone would cut off just that. */
  state?: string
  onPress: () => void
  danger?: boolean
  active?: boolean
  disabled?: boolean
}

/** One of the round keys at the foot of a stage. Their row wraps where large text leaves no room. */
export function StageControlButton({
  icon,
  label,
  state,
  onPress,
  danger,
  active,
  disabled,
}: StageControlButtonProps) {
  const quiet = `${liveTheme.pill} group-hover:bg-live-pill-hover`
  const look = danger ? liveTheme.dangerBg : active ? 'bg-live-text text-live-page' : quiet
  return (
    <SteadyButton
      aria-label={state && label}
      disabled={disabled}
      onClick={onPress}
      className={`group flex max-w-[5.5rem] flex-auto flex-col items-center gap-1 rounded-field text-caption disabled:pointer-events-none disabled:opacity-40 ${danger ? liveTheme.dangerText : ''}`}
    >
      <span
        aria-hidden="true"
        className={`grid aspect-square w-[52px] max-w-full max-[389px]:w-[46px] place-items-center rounded-pill transition-colors duration-fast sideways:w-tap [&_svg]:size-[22px] ${look}`}
      >
        {icon}
      </span>
      <span className="max-w-full truncate">{state ?? label}</span>
    </SteadyButton>
  )
}
