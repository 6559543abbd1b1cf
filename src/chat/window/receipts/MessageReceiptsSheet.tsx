import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { displayNameFor } from '#core/people/display-name.ts'
import type { ConversationParticipant } from '#core/records/conversation.ts'
import {
  conversationSettingsApi,
  type ReceiptsSummary,
} from '#realtime/conversations/conversations-client.ts'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetGrab,
  SheetTitle,
  sheetBodyClass,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { receiptBreakdown } from './receipts.ts'

interface MessageReceiptsSheetProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  conversationId: string
  /** 0 for a message that the service has not counted yet: nobody can have seen it. */
  messageSeq: number
  participants: readonly ConversationParticipant[]
  selfUserId: string | null
}

/** Who has seen a message, and whom it has only reached. */
export function MessageReceiptsSheet(props: MessageReceiptsSheetProps) {
  const { open, onOpenChange, conversationId, messageSeq } = props
  const { t } = useTranslation('chat')
  const isCounted = messageSeq > 0
  const { data, isError } = useQuery({
    queryKey: ['chat-v2', 'receipts-summary', conversationId],
    queryFn: () => conversationSettingsApi.getReceiptsSummary(conversationId),
    staleTime: 5000,
    enabled: open && isCounted,
  })
  return (
    <Sheet open={open} onOpenChange={onOpenChange}>
      <SheetContent side="bottom" className={bottomSheetClass} aria-describedby={undefined}>
        <SheetGrab />
        <SheetTitle className={sheetTitleClass}>{t('info.title')}</SheetTitle>
        <div
          aria-live="polite"
          className={`max-h-[calc(var(--qu-viewport-h)*0.6)] low:max-h-none text-text-secondary ${sheetBodyClass}`}
        >
          {!isCounted && t('info.nobodyYet')}
          {isCounted && !data && t(isError ? 'info.failed' : 'info.loading')}
          {isCounted && data && <Breakdown {...props} summary={data} />}
        </div>
      </SheetContent>
    </Sheet>
  )
}

function Breakdown(props: MessageReceiptsSheetProps & { summary: ReceiptsSummary }) {
  const { summary, messageSeq, participants, selfUserId } = props
  const { t, i18n } = useTranslation('chat')
  const breakdown = receiptBreakdown(summary, messageSeq, participants, selfUserId)
  const { showNames, seenCount, deliveredCount } = breakdown
  const counted = (count: number) => ({
    count,
    replace: { count: localizeDigits(count, i18n.language) },
  })
  if (seenCount === 0 && deliveredCount === 0) return t('info.nobodyYet')
  return (
    <>
      {seenCount > 0 && (
        <People title={t('info.seenBy')} people={breakdown.seenBy}>
          {!showNames && t('info.seenByCount', counted(seenCount))}
        </People>
      )}
      {deliveredCount > 0 && (
        <People title={t('info.deliveredTo')} people={breakdown.deliveredTo}>
          {!showNames && t('info.deliveredToCount', counted(deliveredCount))}
        </People>
      )}
    </>
  )
}

interface PeopleProps {
  title: string
  people: readonly ConversationParticipant[]
  /** Stands in place of the people where the service does not name them. */
  children: ReactNode
}

function People({ title, people, children }: PeopleProps) {
  return (
    <section aria-label={title} className="pb-4">
      <h3 className="pb-2 text-caption font-semibold text-text-muted">{title}</h3>
      {children}
      <ul>
        {people.map((person) => {
          const name = displayNameFor(person)
          return (
            <li key={person.userId} className="flex min-h-tap items-center gap-3 text-text">
              <PersonAvatar size={32} name={name} />
              <bdi>{name}</bdi>
            </li>
          )
        })}
      </ul>
    </section>
  )
}
