/*
 * Shows the picked people as a row of chips, each with a button that asks the parent to drop that
 * person. It keeps no state: onRemove gets the uid, and the chip goes once the parent passes a
 * list without it.
 */
import { X } from 'lucide-react'
import type { PersonMatch } from '#realtime/people/people-directory.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'

interface PickedPeopleProps {
  people: readonly PersonMatch[]
  removeLabel: (name: string) => string
  onRemove: (userId: string) => void
  disabled: boolean
  /** The id of what names the list. */
  labelledBy?: string
}

/** The people picked so far, each of whom can be left out again. */
export function PickedPeople({
  people,
  removeLabel,
  onRemove,
  disabled,
  labelledBy,
}: PickedPeopleProps) {
  // Without a display name the chip shows the username with an @, while the button's label has it
  // without. A name may run right to left, and bdi keeps it from reordering what stands beside it.
  return (
    <ul aria-labelledby={labelledBy} className="flex flex-wrap gap-2">
      {people.map(({ uid, displayName, username = '' }) => (
        <li
          key={uid}
          className="flex min-h-10 min-w-0 items-center rounded-pill border border-sage-border bg-sage-tint ps-3.5 text-small font-medium text-sage-text"
        >
          <bdi className="truncate">{displayName || `@${username}`}</bdi>
          <IconButton
            aria-label={removeLabel(displayName || username)}
            disabled={disabled}
            onClick={() => onRemove(uid)}
            className="-my-0.5 rounded-pill text-sage-text"
          >
            <X aria-hidden="true" size={16} />
          </IconButton>
        </li>
      ))}
    </ul>
  )
}
