/*
 * Draws the details of a conversation with one person: who they are and whether they are there,
 * then the ways to reach them, shared media, search, notices and safety. ContactPage reads the
 * blocking state once and hands it on, so that the banner, the calls, the presence and the safety
 * rows agree. Moving to another page or closing this one is left to the callbacks it is given.
 */
import type { TFunction } from 'i18next'
import { useTranslation } from 'react-i18next'
import type { CallKind } from '#core/live/call-slot.ts'
import type { Presence } from '#realtime/presence/presence.ts'
import { usePresence } from '#realtime/presence/use-presence.ts'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { dayBucket, formatDayMonth, formatTime, formatWeekday } from '#ui/time/format.ts'
import { useToday } from '#ui/time/use-today.ts'
import { toast } from '#ui/toast.ts'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { UserHandle } from '../../people/UserHandle.tsx'
import { usePersonHandle } from '../../people/use-person-handle.ts'
import { MutedChip } from '../mute/MutedChip.tsx'
import { SearchAndNotices } from '../SearchAndNotices.tsx'
import { SafetyRows } from '../safety/SafetyRows.tsx'
import { useBlocking } from '../safety/use-blocking.ts'
import { SharedMediaSummary } from '../shared-media/SharedMediaSummary.tsx'
import { useSharedMedia } from '../shared-media/use-shared-media.ts'
import { WaysToReach } from '../WaysToReach.tsx'
import type { Contact } from './contact.ts'

interface ContactPageProps extends Contact {
  close: () => void
  open: (page: 'media' | 'search') => void
}

/** Who the other person is, and everything that can be done about the conversation. */
export function ContactPage(props: ContactPageProps) {
  const { conversation, peerName, onStartCall, close, open } = props
  const { conversationId } = conversation
  const { t } = useTranslation('details')
  // SafetyRows gets this same object, so a block or unblock made there also changes the banner and
  // the calls above it.
  const blocking = useBlocking(props)
  const { isBlocked } = blocking
  const media = useSharedMedia(conversationId)
  // The check is made again at the press, besides cannotCall: a call to a blocked person ends in a
  // toast that names them, and onStartCall does not run.
  const call = (kind: CallKind) => {
    if (isBlocked) toast(t('blockedCallToast', { name: peerName }))
    else onStartCall(kind)
  }

  return (
    <div className="min-h-0 flex-1 space-y-4 overflow-y-auto overscroll-contain px-4 pb-[calc(var(--qu-safe-bottom)+1.5rem)]">
      <Identity {...props} isBlocked={isBlocked} />
      {isBlocked && (
        <Notice tone="warning">
          <p className="font-semibold">{t('blockedBanner', { name: peerName })}</p>
          <p>{t('blockedBannerB')}</p>
        </Notice>
      )}
      <WaysToReach write={close} call={call} cannotCall={isBlocked} />
      <SharedMediaSummary read={media} onPress={() => open('media')} />
      <SearchAndNotices
        conversationId={conversationId}
        name={peerName}
        openSearch={() => open('search')}
      />
      <SafetyRows {...props} blocking={blocking} />
    </div>
  )
}

/**
 * Takes isBlocked from the page instead of reading it again, so that it cannot differ from the
 * banner below.
 */
function Identity(props: Contact & { isBlocked: boolean }) {
  const { conversation, peerUserId, peerName, isBlocked } = props
  // The person may be absent from the participants; then no stored picture is known, and the name
  // and handle still show, as they do not come from this record.
  const peer = conversation.participants.find(({ userId }) => userId === peerUserId)
  const picture = useAssetUrl(peer?.avatarUrl)
  const handle = usePersonHandle(peerUserId)
  // While the person is blocked their id is held back, so the page does not ask for their
  // presence.
  const presence = usePresence(isBlocked ? null : peerUserId)
  return (
    <div className="flex flex-col items-center pt-2 text-center">
      <PersonAvatar size={92} name={peerName || '?'} src={picture} />
      <h3 className="mt-3 max-w-full text-display font-bold text-heading [overflow-wrap:anywhere]">
        <bdi>{peerName}</bdi>
      </h3>
      <UserHandle username={handle} />
      <PresenceLine {...presence} />
      <MutedChip conversationId={conversation.conversationId} className="mt-3" />
    </div>
  )
}

/** Whether the person is there, or when they last were; nothing while that is unknown. */
function PresenceLine({ online, lastSeenAt }: Presence) {
  const { t, i18n } = useTranslation('details')
  useToday()
  // Being online has three values here: true, false, and null for not known. Null hides the line,
  // and so does false without a time, as there would be nothing to tell. Past this point an
  // offline person has a time, so the empty text in the fallback below is not reached.
  if (online === null || (!online && !lastSeenAt)) return null
  return (
    <p className="mt-1 flex items-center gap-1.5 text-small text-text-muted">
      {online && <span aria-hidden="true" className="size-2 rounded-pill bg-success" />}
      {online ? t('online') : lastSeenText(lastSeenAt ?? '', t, i18n.language)}
    </p>
  )
}

function lastSeenText(instant: string, t: TFunction<'details'>, language: string): string {
  // The wording gets coarser with age: a clock time for today and yesterday, then a weekday, then
  // a date. Somebody last seen yesterday at 21:15 gets the text for yesterday with that time,
  // while a day in the weekday bucket is named without one.
  switch (dayBucket(instant)) {
    case 'today':
      return t('lastSeenToday', { time: formatTime(instant, language) })
    case 'yesterday':
      return t('lastSeenYesterday', { time: formatTime(instant, language) })
    case 'weekday':
      return t('lastSeenWeekday', { weekday: formatWeekday(instant, language) })
    // Takes whatever fits none of the buckets above, so there is a text for any instant.
    default:
      return t('lastSeenDate', { date: formatDayMonth(instant, language) })
  }
}
