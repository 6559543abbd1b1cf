import { type SyntheticEvent, useEffect, useRef } from 'react'

const PLACES = [0, 1, 2, 3, 4, 5]

/** A tap on a box would put the caret, which nobody sees, between the digits. */
function keepCaretAtEnd({ currentTarget: field }: SyntheticEvent<HTMLInputElement>): void {
  const { value, selectionStart, selectionEnd } = field
  const end = value.length
  if (selectionStart === selectionEnd && selectionEnd !== end) field.setSelectionRange(end, end)
}

interface CodeBoxesProps {
  label: string
  code: string
  onType: (typed: string) => void
  disabled: boolean
  /** Too many tries: the boxes themselves are out of use. */
  dimmed?: boolean
  invalid: boolean
  /** Each new value brings the focus back to the field, and the keyboard with it. */
  focusKey?: unknown
  /** Off, the field never takes the focus by itself. */
  takesFocus?: boolean
}

/** One field over six boxes, so that a code can be pasted, filled in by the phone, and corrected. */
export function CodeBoxes({
  label,
  code,
  onType,
  disabled,
  dimmed = false,
  invalid,
  focusKey,
  takesFocus = true,
}: CodeBoxesProps) {
  const field = useRef<HTMLInputElement>(null)

  // biome-ignore lint/correctness/useExhaustiveDependencies: the key says when.
  useEffect(() => {
    if (takesFocus && !disabled) field.current?.focus()
  }, [takesFocus, disabled, focusKey])

  return (
    <div dir="ltr" className={`group relative mx-auto max-w-[22rem] ${dimmed ? 'opacity-45' : ''}`}>
      <input
        ref={field}
        value={code}
        onChange={(event) => onType(event.target.value)}
        onSelect={keepCaretAtEnd}
        disabled={disabled}
        inputMode="numeric"
        autoComplete="one-time-code"
        pattern="[0-9]{6}"
        aria-label={label}
        aria-invalid={invalid || undefined}
        // No `maxLength`: a pasted code may have blanks in it. No zoom on iPhones from 16 px on.
        className="absolute inset-0 z-[1] w-full cursor-text bg-transparent text-body text-transparent opacity-0 focus:outline-none"
      />
      <div aria-hidden="true" className="grid grid-cols-6 gap-2">
        {PLACES.map((place) => (
          <span
            key={place}
            className={`grid h-14 place-items-center rounded-field border-[1.5px] bg-card text-title font-bold text-heading transition-colors duration-fast ${place === code.length && !dimmed ? 'border-teal-bright' : invalid ? 'border-error' : 'border-input-border'}`}
          >
            {code[place]}
          </span>
        ))}
      </div>
    </div>
  )
}
