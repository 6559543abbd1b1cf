import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { SteadyButton } from './SteadyButton.tsx'
import { thumbClass, trackClass } from './switch-classes.ts'

interface ToggleSwitchProps extends Omit<ComponentProps<'button'>, 'onChange'> {
  checked: boolean
  onChange: (checked: boolean) => void
  /** What the switch is for, read by screen readers. */
  label: string
}

export function ToggleSwitch({ checked, onChange, label, className, ...rest }: ToggleSwitchProps) {
  return (
    <SteadyButton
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
      <span className={mergeClassNames(trackClass, checked ? 'bg-teal' : 'bg-input-border')}>
        <span
          className={mergeClassNames(
            thumbClass,
            checked && 'translate-x-[18px] rtl:-translate-x-[18px]',
          )}
        />
      </span>
    </SteadyButton>
  )
}
