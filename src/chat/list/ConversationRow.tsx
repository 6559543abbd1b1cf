/*
 * Draws one conversation as a list item filled by a single button, with its face, title, time,
 * second line and unread count. The row is skipped while its props are identical, so the caller
 * has to pass the same conversation object and the same callback for a row that did not change.
 * Activity and unsent messages change without the props, which is why Preview subscribes to them
 * itself, below the memo.
 */
import { CircleAlert, Pin } from 'lucide-react'
import { memo, useId } from 'react'
import { useTranslation } from 'react-i18next'
import type { Conversation } from '#core/records/conversation.ts'
import { useIsNotSent } from '#realtime/outbox/page-outbox-store.ts'
import { Dialled } from '#ui/text/Dialled.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { ConversationFace } from './ConversationFace.tsx'
import { isPinned, previewText } from './row-text.ts'
import { useActivityLabel } from './use-activity-label.ts'

/**
 * The badge writes 99 in full and turns 100 into "99+". The spoken label keeps the exact number.
 */
const MOST_COUNTED = 99

interface ConversationRowProps {
  conversation: Conversation
  title: string
  /** When something was last said, as it is shown. */
  time: string
  isFirst: boolean
  isSelected: boolean
  onConversationSelect: (conversationId: string) => void
}

/** A conversation in the list. It is drawn again only when something of its own changes. */
export const ConversationRow = memo(function ConversationRow({
  conversation,
  title,
  time,
  isFirst,
  isSelected,
  onConversationSelect,
}: ConversationRowProps) {
  const { t, i18n } = useTranslation('chat')
  // The button's aria-label takes the place of its contents for screen readers. This id brings the
  // second line back as the description.
  const previewId = useId()
  const isOnTop = isPinned(conversation)
  // A missing count is treated as zero: no badge and no bold text.
  const unread = conversation.unreadCount ?? 0
  // Only spoken. The visible text stays the title, also for the pinned row.
  const name = isOnTop ? t('list.quorelPinned') : title
  // Takes text as well as numbers, so that "99+" gets the digits of the language too.
  const digits = (count: number | string) => localizeDigits(count, i18n.language)
  // Used only while the row is not selected; the tint of the selection replaces even the pinned
  // row's colour.
  const ground = isOnTop ? 'bg-honey-wash' : 'hover:bg-page active:bg-cream-warm'

  // React would write a false data attribute out as the text "false", and the styles match on its
  // mere presence. Undefined leaves it out.
  return (
    <li data-selected={isSelected || undefined} className={`relative ${isFirst ? '' : SEPARATED}`}>
      <button
        type="button"
        aria-label={unread > 0 ? t('list.rowUnread', { title: name, num: digits(unread) }) : name}
        aria-describedby={previewId}
        aria-current={isSelected || undefined}
        onClick={() => onConversationSelect(conversation.conversationId)}
        className={`flex min-h-[4.5rem] w-full items-center gap-3 px-3 py-2.5 text-start -outline-offset-2 transition-colors duration-fast ${isSelected ? 'bg-sage-tint' : ground}`}
      >
        <ConversationFace conversation={conversation} title={title} />
        <span className="min-w-0 flex-1">
          <span className="qu-beside">
            <span
              className={`flex items-center gap-1.5 font-semibold leading-tight ${isOnTop ? 'text-honey-deep' : ''}`}
            >
              <bdi className="truncate">{title}</bdi>
              {isOnTop && <Pin aria-hidden="true" size={14} className="flex-none stroke-2" />}
            </span>
            <bdi className="flex-none text-micro leading-tight text-text-muted">{time}</bdi>
          </span>
          <span className="flex items-center gap-3">
            <span id={previewId} className="min-w-0 flex-1">
              <Preview conversation={conversation} isUnread={unread > 0} />
            </span>
            {unread > 0 && (
              <span className="min-w-[1.375rem] flex-none rounded-pill bg-honey px-[0.4375rem] text-center text-micro font-bold leading-[1.375rem] text-brand">
                {digits(unread > MOST_COUNTED ? `${MOST_COUNTED}+` : unread)}
              </span>
            )}
          </span>
        </span>
      </button>
    </li>
  )
})

/** The line above a row begins beside the faces, and gives way to the tint of the selected one. */
const SEPARATED =
  'before:absolute before:end-0 before:start-[72px] before:top-0 before:z-0 before:h-px before:bg-hairline data-[selected]:before:opacity-0 [[data-selected]+&]:before:opacity-0'

interface PreviewProps {
  conversation: Conversation
  isUnread: boolean
}

/**
 * The row's second line: that something was not sent, else what happens right now, else what was said
 * last. It is a part of its own because it is drawn again and again while somebody is active.
 */
function Preview({ conversation, isUnread }: PreviewProps) {
  const { t, i18n } = useTranslation('chat')
  const { conversationId, participants, type } = conversation
  // Names are asked for outside direct chats only; with one other person it is clear who is meant.
  const activity = useActivityLabel(conversationId, participants, type !== 'direct')
  // This hook has to run before the first return. Placed below the check for activity, it would be
  // skipped on some drawings, and React needs the same hooks in the same order.
  if (useIsNotSent(conversationId)) {
    return (
      <span className="flex items-center gap-1.5 text-small font-semibold text-error-text">
        <CircleAlert aria-hidden="true" size={16} className="flex-none stroke-2" />
        <span className="truncate">{t('message.notSent')}</span>
      </span>
    )
  }
  if (activity) {
    return <span className="block truncate text-small italic text-honey-deep">{activity}</span>
  }
  // The text takes its own direction from its letters, while the alignment follows the interface:
  // a Persian message in an English list still starts at the left edge.
  return (
    <span
      dir="auto"
      className={`block truncate text-small ltr:text-left rtl:text-right ${isUnread ? 'font-bold text-text' : 'text-text-muted'}`}
    >
      <Dialled text={previewText(conversation, i18n.language)} />
    </span>
  )
}
