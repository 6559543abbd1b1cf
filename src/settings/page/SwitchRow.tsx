import { useId } from 'react'
import { ToggleSwitch } from '#ui/controls/ToggleSwitch.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'

interface SwitchRowProps {
  label: string
  caption: string
  checked: boolean
  /** It is not known how the switch stands. */
  disabled?: boolean
  /** A change is on its way. Unlike a disabled switch, this one keeps the keyboard's focus. */
  busy?: boolean
  onChange: (checked: boolean) => void
}

export function SwitchRow({ label, caption, checked, disabled, busy, onChange }: SwitchRowProps) {
  const captionId = useId()
  return (
    <ListRow
      wrap
      title={label}
      caption={<span id={captionId}>{caption}</span>}
      className="pe-2.5"
      trailing={
        <ToggleSwitch
          label={label}
          aria-describedby={captionId}
          checked={checked}
          disabled={disabled}
          aria-disabled={busy || undefined}
          className="aria-disabled:opacity-45"
          onChange={(next) => !busy && onChange(next)}
        />
      }
    />
  )
}
