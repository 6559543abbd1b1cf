import { Check } from 'lucide-react'
import { type ComponentProps, type ReactNode, useId } from 'react'

interface ChoiceRowProps extends Omit<ComponentProps<'input'>, 'type' | 'title' | 'onChange'> {
  /** "radio": one of several that share a `name`. */
  type: 'radio' | 'checkbox'
  /** An icon or a face before the texts. */
  leading?: ReactNode
  title: ReactNode
  caption?: ReactNode
  checked: boolean
  onChange: (checked: boolean) => void
}

/** A row that can be ticked; it belongs into a `ListGroup`. */
export function ChoiceRow(props: ChoiceRowProps) {
  const { type, leading, title, caption, checked, onChange, disabled, ...rest } = props
  const id = useId()
  return (
    <label
      className={`relative flex min-h-[60px] items-center gap-3 px-4 py-[9px] transition-colors duration-fast ${checked ? 'bg-sage-tint' : 'hover:bg-page'} ${disabled ? 'opacity-50' : ''}`}
    >
      {leading}
      <span className="min-w-0 flex-1 [overflow-wrap:anywhere]">
        <span id={id} className="block font-medium leading-tight">
          {title}
        </span>
        {caption && (
          <span id={`${id}-caption`} className="block text-small text-text-secondary">
            {caption}
          </span>
        )}
      </span>
      <input
        {...rest}
        type={type}
        aria-labelledby={id}
        aria-describedby={caption ? `${id}-caption` : undefined}
        checked={checked}
        disabled={disabled}
        onChange={(event) => onChange(event.target.checked)}
        // Invisible, but as large as the row: whoever explores the screen by touch finds it.
        className="peer absolute inset-0 size-full opacity-0"
      />
      <span
        aria-hidden="true"
        className="pointer-events-none absolute inset-0 rounded-[inherit] -outline-offset-2 outline-teal-bright peer-focus-visible:outline peer-focus-visible:outline-2"
      />
      <span
        aria-hidden="true"
        className={`grid size-6 flex-none place-items-center border-[1.5px] border-input-border bg-card text-on-dark transition-colors duration-fast peer-checked:border-teal peer-checked:bg-teal ${type === 'radio' ? 'rounded-pill' : 'rounded-tail'}`}
      >
        {checked && <Check size={18} strokeWidth={2.5} />}
      </span>
    </label>
  )
}
