import { type ReactNode, useId } from 'react'
import { ListGroup } from './ListGroup.tsx'

export interface Choice<Value extends string> {
  value: Value
  icon?: ReactNode
  title: ReactNode
  caption?: ReactNode
}

interface ChoiceListProps<Value extends string> {
  /** Names the list; usually the heading above it. */
  labelledBy: string
  choices: readonly Choice<Value>[]
  chosen: Value | null
  onChoose: (value: Value) => void
  disabled?: boolean
}

/** One of a few, each in a row of its own. */
export function ChoiceList<Value extends string>({
  labelledBy,
  choices,
  chosen,
  onChoose,
  disabled,
}: ChoiceListProps<Value>) {
  const name = useId()
  return (
    <ListGroup role="radiogroup" aria-labelledby={labelledBy}>
      {choices.map(({ value, icon, title, caption }) => {
        const isChosen = value === chosen
        const titleId = `${name}-${value}`
        return (
          <label
            key={value}
            className={`relative flex min-h-[3.75rem] items-center gap-3 px-4 py-[0.5625rem] transition-colors duration-fast ${isChosen ? 'bg-sage-tint' : 'hover:bg-page'} ${disabled ? 'opacity-50' : ''}`}
          >
            {icon && (
              <span
                aria-hidden="true"
                className={`grid size-10 flex-none place-items-center rounded-sm text-sage-text [&_svg]:size-5 ${isChosen ? 'bg-card' : 'bg-sage-tint'}`}
              >
                {icon}
              </span>
            )}
            <span className="min-w-0 flex-1">
              <span id={titleId} className="block font-medium leading-tight">
                {title}
              </span>
              {caption && (
                <span id={`${titleId}-caption`} className="block text-small text-text-secondary">
                  {caption}
                </span>
              )}
            </span>
            <input
              type="radio"
              aria-labelledby={titleId}
              aria-describedby={caption ? `${titleId}-caption` : undefined}
              name={name}
              value={value}
              checked={isChosen}
              disabled={disabled}
              onChange={() => onChoose(value)}
              // Invisible, but as large as the row: whoever explores the screen by touch finds it.
              className="peer absolute inset-0 size-full opacity-0"
            />
            <span
              aria-hidden="true"
              className="pointer-events-none absolute inset-0 -outline-offset-2 outline-teal-bright peer-focus-visible:outline peer-focus-visible:outline-2"
            />
            <span
              aria-hidden="true"
              className="grid size-6 flex-none place-items-center rounded-pill border-[1.5px] border-input-border bg-card after:size-3 after:rounded-pill peer-checked:border-teal peer-checked:after:bg-teal"
            />
          </label>
        )
      })}
    </ListGroup>
  )
}
