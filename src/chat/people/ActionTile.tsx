import type { ReactNode } from 'react'

interface ActionTileProps {
  icon: ReactNode
  label: string
  isDisabled?: boolean
  /** Cannot be used now, but says why when it is pressed. */
  isDimmed?: boolean
  onPress: () => void
}

/** One of a few ways to reach a person, side by side. */
export function ActionTile({
  icon,
  label,
  isDisabled = false,
  isDimmed = false,
  onPress,
}: ActionTileProps) {
  return (
    <button
      type="button"
      disabled={isDisabled}
      aria-disabled={isDimmed || undefined}
      onClick={onPress}
      className="flex min-h-[4.5rem] min-w-0 flex-1 flex-col items-center justify-center gap-1.5 rounded-card border border-hairline px-1 py-2.5 text-[length:min(var(--qu-type-small),max(14px,4vw))] font-semibold leading-tight text-teal transition-colors duration-fast hover:bg-page disabled:pointer-events-none disabled:opacity-45 aria-disabled:opacity-[0.38]"
    >
      <span aria-hidden="true" className="[&_svg]:size-[1.375rem]">
        {icon}
      </span>
      {label}
    </button>
  )
}
