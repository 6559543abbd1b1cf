import { Check } from 'lucide-react'
import { useId } from 'react'

interface CheckOptionProps {
  label: string
  note: string
  checked: boolean
  onChange: (checked: boolean) => void
  disabled: boolean
}

export function CheckOption({ label, note, checked, onChange, disabled }: CheckOptionProps) {
  const id = useId()
  return (
    <label
      className={`relative flex min-h-[3.75rem] items-center gap-3 px-4 py-[0.5625rem] ${disabled ? 'opacity-45' : 'hover:bg-page'}`}
    >
      <span className="min-w-0 flex-1">
        <span id={id} className="block font-medium leading-tight">
          {label}
        </span>
        <span id={`${id}-note`} className="block text-small text-text-muted">
          {note}
        </span>
      </span>
      <input
        type="checkbox"
        aria-labelledby={id}
        aria-describedby={`${id}-note`}
        checked={checked}
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
        // Invisible, but as large as the row: whoever explores the screen by touch finds it.
        className="peer absolute inset-0 size-full opacity-0"
      />
      <span
        aria-hidden="true"
        className="pointer-events-none absolute inset-0 -outline-offset-2 outline-teal-bright peer-focus-visible:outline peer-focus-visible:outline-2"
      />
      <span
        aria-hidden="true"
        className="grid size-6 flex-none place-items-center rounded-tail border-[1.5px] border-input-border bg-card text-on-dark peer-checked:border-teal peer-checked:bg-teal"
      >
        {checked && <Check size={18} strokeWidth={2.5} />}
      </span>
    </label>
  )
}
