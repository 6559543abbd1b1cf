import { Users, X } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { DotSeparator } from '#ui/text/DotJoined.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import type { EventRoster, RaisedHand } from '../../api/event-records.ts'
import { liveTheme } from '../../rules/live-theme.ts'
import { LiveFace, nameOf, RolePill, stageRoleKey } from '../parts/LiveFace.tsx'
import { LiveSheet, type SheetProps, shortListClass } from './LiveSheet.tsx'

const ROW = 'flex min-h-14 items-center gap-3'

interface PersonRowProps {
  person: Parameters<typeof nameOf>[0]
  place?: string
  isSelf?: boolean
  /** Goes below a name that needs the room. */
  children: ReactNode
}

function PersonRow({ person, place, isSelf, children }: PersonRowProps) {
  const { t } = useTranslation('rooms', { keyPrefix: 'liveV2' })
  return (
    <li className="qu-beside min-h-14 py-1.5">
      <span className="flex items-center gap-3">
        {place && (
          <span className={`min-w-4 text-center text-small ${liveTheme.sub}`}>{place}</span>
        )}
        <LiveFace person={person} size={36} />
        <span className="min-w-0 flex-1 break-words font-medium">
          <bdi>{nameOf(person)}</bdi>
          {isSelf && (
            <>
              <DotSeparator />
              {t('youLabel')}
            </>
          )}
        </span>
      </span>
      <span className="ms-auto flex flex-none items-center gap-3">{children}</span>
    </li>
  )
}

interface ParticipantsProps extends SheetProps {
  roster?: EventRoster
  selfId: string | null
}

export function EventParticipantsSheet({ roster, selfId, ...sheet }: ParticipantsProps) {
  const { t, i18n } = useTranslation('rooms', { keyPrefix: 'liveV2' })
  return (
    <LiveSheet {...sheet} title={t('participantsTitle')} description={t('participantsStage')}>
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, and holds no control. */}
      <div tabIndex={0} className={shortListClass}>
        <h3 className={`text-caption font-semibold ${liveTheme.sub}`}>{t('participantsStage')}</h3>
        <ul>
          {roster?.stage.map((entry) => (
            <PersonRow key={entry.userId} person={entry} isSelf={entry.userId === selfId}>
              <RolePill labelKey={stageRoleKey(entry.role)} />
            </PersonRow>
          ))}
        </ul>
        <p className={`${ROW} border-t ${liveTheme.hairline}`}>
          <Users aria-hidden="true" size={20} className={`mx-2 ${liveTheme.sub}`} />
          {t('participantsAudience', {
            n: localizeDigits(roster?.audienceCount ?? 0, i18n.language),
          })}
        </p>
      </div>
    </LiveSheet>
  )
}

interface RaisedHandsProps extends SheetProps {
  hands: readonly RaisedHand[]
  busy: boolean
  onInvite(userId: string): void
  onDismiss(userId: string): void
}

export function EventRaisedHandsSheet({
  hands,
  busy,
  onInvite,
  onDismiss,
  ...sheet
}: RaisedHandsProps) {
  const { t, i18n } = useTranslation('rooms', { keyPrefix: 'liveV2' })
  const digits = (number: number) => localizeDigits(number, i18n.language)
  const queue = sheet.open ? [...hands].sort((one, other) => one.position - other.position) : []
  return (
    <LiveSheet
      {...sheet}
      title={t('raisedHandsTitle', { n: digits(hands.length) })}
      description={t('raisedHandsAria')}
    >
      {hands.length === 0 && (
        <p className={`py-6 text-center ${liveTheme.sub}`}>{t('raisedHandsEmpty')}</p>
      )}
      <ol className={shortListClass}>
        {queue.map((hand, place) => (
          <PersonRow key={hand.userId} person={hand} place={digits(place + 1)}>
            <AppButton
              variant="primary"
              size="sm"
              disabled={busy}
              onClick={() => onInvite(hand.userId)}
            >
              {t('inviteAction')}
            </AppButton>
            <IconButton
              aria-label={t('dismissHandAria')}
              disabled={busy}
              onClick={() => onDismiss(hand.userId)}
              className="-mx-2"
            >
              <X aria-hidden="true" size={20} />
            </IconButton>
          </PersonRow>
        ))}
      </ol>
    </LiveSheet>
  )
}
