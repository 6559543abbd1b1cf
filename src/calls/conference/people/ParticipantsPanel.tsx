import { ChevronUp, Hand, X } from 'lucide-react'
import { useDeferredValue, useMemo, useState } from 'react'
import { displayNameFor } from '#core/people/display-name.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import type { ConferenceParticipant } from '#live/conference.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { useConferenceTexts } from '../texts.ts'
import { Face, PersonRow } from './Person.tsx'
import { Rows } from './Rows.tsx'
import {
  conferenceRoleOrder,
  groupOf,
  isLeader,
  type Moderation,
  type RaisedHandEntry,
} from './roles.ts'

const STAGGER_MS = 30
/** How many rows appear one by one: those further down are scrolled to, and must be there at once. */
const STAGGERED_ROWS = 10

interface ParticipantsPanelProps {
  participants: readonly ConferenceParticipant[]
  canManage: boolean
  isHost: boolean
  raisedHands: readonly RaisedHandEntry[]
  moderation: Moderation
}

/** Everybody in a conference, by role. */
export function ParticipantsPanel({ participants, raisedHands, ...rest }: ParticipantsPanelProps) {
  const { t, digits } = useConferenceTexts()
  const selfId = useAuthStore((auth) => auth.userId)
  // A screenful of new rows is more than a slow phone draws in one frame.
  const listed = useDeferredValue(participants)
  const rows = useMemo(
    () =>
      conferenceRoleOrder.flatMap((group) => {
        const people = listed.filter(({ role }) => groupOf(role) === group)
        return people.length > 0 ? [{ id: group, group, size: people.length }, ...people] : []
      }),
    [listed],
  )
  return (
    <div className="flex h-full flex-col">
      {rest.canManage && <RaisedHandsPanel raisedHands={raisedHands} {...rest.moderation} />}
      <Rows
        rows={rows}
        keyOf={({ id }) => id}
        aria-label={t('conference.tabs.people')}
        // The keyboard scrolls by the list itself: a listener's rows have no buttons.
        tabIndex={0}
        className="flex-1 overscroll-contain pe-2 ps-4 -outline-offset-2"
      >
        {(row) =>
          'group' in row ? (
            <h2 className="qu-micro flex h-12 items-end pb-1.5">
              {t(`conference.roles.${row.group}s`)} ({digits(row.size)})
            </h2>
          ) : (
            <PersonRow person={row} isSelf={row.userId === selfId} {...rest} />
          )
        }
      </Rows>
    </div>
  )
}

function RaisedHandsPanel({
  raisedHands,
  onLowerHand,
  onPromoteToCoHost,
}: Moderation & Pick<ParticipantsPanelProps, 'raisedHands'>) {
  const { t, digits } = useConferenceTexts()
  const [isOpen, setOpen] = useState(true)
  if (raisedHands.length === 0) return null
  return (
    <section
      aria-label={t('conference.raisedHandsPanel.title')}
      className="mx-2 flex max-h-[65%] flex-none flex-col rounded-field border border-honey-border bg-honey-wash"
    >
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className="flex min-h-tap flex-none items-center gap-2 rounded-field px-3 text-small font-bold text-honey-deep"
      >
        <span aria-hidden="true" className="relative">
          <Hand size={20} />
          <span className="qu-hand-dot absolute -end-1 -top-1 size-1.5 rounded-pill bg-honey" />
        </span>
        {t('conference.raisedHandsPanel.title')}{' '}
        <span className="min-w-5 rounded-pill bg-honey px-1.5 text-micro text-brand">
          {digits(raisedHands.length)}
        </span>
        <ChevronUp
          aria-hidden="true"
          size={18}
          className={isOpen ? 'ms-auto' : 'ms-auto rotate-180'}
        />
      </button>
      {isOpen && (
        <Rows
          rows={raisedHands}
          keyOf={({ userId }) => userId}
          className="overscroll-contain pb-1 ps-3"
        >
          {(person, index) => (
            <div
              className={`qu-beside min-h-12 gap-x-1 ${index < STAGGERED_ROWS ? 'qu-rise' : ''}`}
              style={{ animationDelay: `${index * STAGGER_MS}ms` }}
            >
              <span className="flex items-center gap-2">
                <Face person={person} />
                <span className="min-w-0 flex-1">
                  <span className="qu-cut text-small font-medium">
                    <bdi>{displayNameFor(person)}</bdi>
                  </span>
                  <span className="block text-micro text-text-muted">
                    {t(`conference.roleNames.${person.role}`)}
                  </span>
                </span>
              </span>
              <span className="ms-auto flex items-center gap-1">
                {!isLeader(person.role) && (
                  <button
                    type="button"
                    onClick={() => onPromoteToCoHost?.(person.userId)}
                    className="min-h-tap max-w-[5.75rem] flex-none rounded-sm px-1 text-caption font-semibold leading-tight text-teal hover:bg-honey-tint"
                  >
                    {t('conference.raisedHandsPanel.promote')}
                  </button>
                )}
                <IconButton
                  aria-label={t('conference.raisedHandsPanel.lower')}
                  onClick={() => onLowerHand?.(person.userId)}
                  className="text-teal hover:bg-honey-tint"
                >
                  <X aria-hidden="true" size={18} />
                </IconButton>
              </span>
            </div>
          )}
        </Rows>
      )}
    </section>
  )
}
