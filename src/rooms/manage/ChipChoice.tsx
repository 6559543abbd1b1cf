import { Chip } from '#ui/controls/Chip.tsx'

interface ChipChoiceProps<Value> {
  label: string
  choices: readonly { value: Value; label: string }[]
  chosen: Value
  onChoose: (value: Value) => void
  /** Takes no press meanwhile, but keeps the keyboard's place. */
  busy?: boolean
}

/** A choice of one among a few short words. */
export function ChipChoice<Value>(props: ChipChoiceProps<Value>) {
  const { label, choices, chosen, onChoose, busy = false } = props
  return (
    <div role="radiogroup" aria-label={label} className="flex flex-wrap gap-x-2 gap-y-3 py-1.5">
      {choices.map(({ value, label }) => (
        <Chip
          key={label}
          role="radio"
          pressed={value === chosen}
          aria-disabled={busy}
          className="aria-disabled:opacity-45"
          onClick={() => !busy && onChoose(value)}
        >
          {label}
        </Chip>
      ))}
    </div>
  )
}
