import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

interface ToggleSwitchProps extends Omit<ComponentProps<'button'>, 'onChange'> {
  checked: boolean
  onChange: (checked: boolean) => void
  /** What it switches, for who does not see it. */
  label: string
}

export function ToggleSwitch({ checked, onChange, label, className, ...rest }: ToggleSwitchProps) {
  return (
    <button
      type="button"
      role="switch"
      aria-label={label}
      {...rest}
      aria-checked={checked}
      onClick={() => onChange(!checked)}
      className={mergeClassNames(
        'grid h-tap w-14 flex-none place-items-center rounded-pill disabled:pointer-events-none disabled:opacity-45',
        className,
      )}
    >
      <span
        className={mergeClassNames(
          'block h-7 w-[2.875rem] rounded-pill p-[3px] transition-colors duration-base',
          checked ? 'bg-teal' : 'bg-input-border',
        )}
      >
        {/* It lies at the start, and moves towards the end. */}
        <span
          className={mergeClassNames(
            'block size-[1.375rem] rounded-pill bg-on-dark shadow-[0_1px_2px_var(--qu-scrim)] transition-transform duration-base',
            checked && 'translate-x-[18px] rtl:-translate-x-[18px]',
          )}
        />
      </span>
    </button>
  )
}
