import { Search, X } from 'lucide-react'
import { type ComponentProps, useRef } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { Spinner } from '../status/Spinner.tsx'
import { IconButton } from './IconButton.tsx'

interface SearchInputProps extends Omit<ComponentProps<'input'>, 'onChange'> {
  value: string
  onChange: (text: string) => void
  /** Names the button that empties the field; without it there is none. */
  clearLabel?: string
  /** What was typed is being looked for. */
  isSearching?: boolean
}

/** A field that searches what lies below it while somebody types. */
export function SearchInput(props: SearchInputProps) {
  const { value, onChange, clearLabel, isSearching = false, className, ...rest } = props
  const field = useRef<HTMLInputElement>(null)
  const clear = () => {
    onChange('')
    // The button that had the focus is gone with the text.
    field.current?.focus()
  }
  return (
    <div
      className={mergeClassNames(
        'flex min-h-tap min-w-0 items-center gap-2 rounded-pill border border-input-border bg-card ps-3.5 text-text-muted focus-within:border-teal-bright',
        rest.disabled && 'opacity-45',
        className,
      )}
    >
      <Search aria-hidden="true" size={20} className="flex-none" />
      <input
        ref={field}
        type="text"
        enterKeyHint="search"
        autoComplete="off"
        {...rest}
        value={value}
        onChange={(event) => onChange(event.target.value)}
        className="min-w-0 flex-1 bg-transparent py-1 pe-3.5 text-body leading-tight text-text placeholder:text-text-faint placeholder:opacity-100 focus:outline-none"
      />
      {isSearching && <Spinner size={18} className="me-3.5 flex-none" />}
      {clearLabel && value.trim() && (
        <IconButton
          aria-label={clearLabel}
          onClick={clear}
          className="-my-px rounded-pill text-text-muted"
        >
          <X aria-hidden="true" size={18} />
        </IconButton>
      )}
    </div>
  )
}
