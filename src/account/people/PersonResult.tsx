import type { ReactNode } from 'react'
import { type PersonMatch, personDisplayName } from '#realtime/people/people-directory.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { SteadyButton } from '#ui/controls/SteadyButton.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'

interface PersonResultProps {
  match: PersonMatch
  onPick: (match: PersonMatch) => void
  /** What picking this person has started still runs. */
  busy?: boolean
  disabled?: boolean
  trailing?: ReactNode
}

/** Somebody whom a search has found. */
export function PersonResult({
  match,
  onPick,
  busy = false,
  disabled = false,
  trailing,
}: PersonResultProps) {
  const name = personDisplayName(match)
  return (
    <SteadyButton
      disabled={disabled || busy}
      aria-busy={busy || undefined}
      onClick={() => onPick(match)}
      className="flex min-h-[3.5rem] w-full items-center gap-3 px-3 py-2 text-start transition-colors duration-fast -outline-offset-2 hover:bg-page disabled:pointer-events-none disabled:opacity-50"
    >
      <NameFace name={name} />
      <span className="min-w-0 flex-1">
        <span className="qu-cut font-medium leading-tight">
          <bdi>{name}</bdi>
        </span>
        {match.username && (
          <span className="qu-cut text-small text-text-muted">
            <bdi dir="ltr">@{match.username}</bdi>
          </span>
        )}
      </span>
      {busy ? <Spinner /> : trailing}
    </SteadyButton>
  )
}
