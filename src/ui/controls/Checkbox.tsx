import { Check } from 'lucide-react'
import { type ReactNode, useId } from 'react'

interface CheckboxProps {
  checked: boolean
  onChange: (checked: boolean) => void
  disabled?: boolean
  /** What is agreed to. */
  children: ReactNode
}

export function Checkbox({ checked, onChange, disabled, children }: CheckboxProps) {
  const id = useId()
  return (
    <div className="relative flex items-start gap-1">
      <input
        id={id}
        type="checkbox"
        checked={checked}
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
        className="peer absolute -start-2.5 top-0 size-tap opacity-0"
      />
      <label
        htmlFor={id}
        className="-ms-2.5 grid size-tap flex-none place-items-center [&>span]:peer-checked:border-teal [&>span]:peer-checked:bg-teal [&>span]:peer-focus-visible:ring-2 [&>span]:peer-focus-visible:ring-teal-bright [&>span]:peer-focus-visible:ring-offset-2 peer-disabled:opacity-45"
      >
        <span className="grid size-6 place-items-center rounded-tail border-[1.5px] border-input-border bg-card text-on-dark transition-colors duration-fast">
          {checked && <Check aria-hidden="true" size={18} strokeWidth={2.5} />}
        </span>
      </label>
      <label htmlFor={id} className="py-2.5 text-small text-text-secondary">
        {children}
      </label>
    </div>
  )
}
