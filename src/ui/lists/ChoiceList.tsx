import { type ReactNode, useId } from 'react'
import { ChoiceRow } from './ChoiceRow.tsx'
import { ListGroup } from './ListGroup.tsx'

interface Choice<Value extends string> {
  value: Value
  icon?: ReactNode
  title: ReactNode
  caption?: ReactNode
}

interface ChoiceListProps<Value extends string> {
  /** The id of what names the list, usually the heading above it. */
  labelledBy: string
  choices: readonly Choice<Value>[]
  chosen: Value | null
  onChoose: (value: Value) => void
  disabled?: boolean
}

/** A choice of one among a few, each in a row of its own. */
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
      {choices.map(({ value, icon, title, caption }) => (
        <ChoiceRow
          key={value}
          type="radio"
          name={name}
          value={value}
          leading={icon && <IconTile isChosen={value === chosen}>{icon}</IconTile>}
          title={title}
          caption={caption}
          checked={value === chosen}
          disabled={disabled}
          onChange={() => onChoose(value)}
        />
      ))}
    </ListGroup>
  )
}

function IconTile({ isChosen, children }: { isChosen: boolean; children: ReactNode }) {
  return (
    <span
      aria-hidden="true"
      className={`grid size-10 flex-none place-items-center rounded-sm text-sage-text [&_svg]:size-5 ${isChosen ? 'bg-card' : 'bg-sage-tint'}`}
    >
      {children}
    </span>
  )
}
