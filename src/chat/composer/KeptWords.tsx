import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useOutboxEntries } from '#realtime/outbox/page-outbox-store.ts'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import '../texts.ts'
import {
  discardUnsent,
  emptyComposer,
  forgetUnsent,
  holdsMessage,
  useUnsent,
} from './unsent-messages.ts'

/** The composer goes by itself, and a phone's keyboard with it: the next keys are pressed on what lay below them. */
const TYPING_ON_MS = 1000

interface KeptWordsProps {
  conversationId: string
  /** What else is out of sight here: the comments, or with them the messages that were not sent. */
  hidden?: 'comments' | 'all'
}

/** What was begun where nobody can write now may still be sent later. It holds the page: so it can be seen, and let go. */
export function KeptWords({ conversationId, hidden }: KeptWordsProps) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  const unsent = useUnsent(conversationId)
  const failed = useOutboxEntries(conversationId).filter(({ status }) => status === 'failed')
  const messages = hidden === 'all' ? failed : []
  const comments = hidden ? [...unsent.comments.values()].filter((text) => text.trim()) : []
  const [isSettled, setSettled] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setSettled(true), TYPING_ON_MS)
    return () => clearTimeout(timer)
  }, [])
  if (!holdsMessage(unsent) && messages.length === 0 && comments.length === 0) return null

  const { text, editing } = unsent
  // A message may wait below a correction, and goes with it.
  const correction = editing?.isTouched && editing.text
  const words = [...messages.map((message) => message.text), text, correction, ...comments]
    .filter(Boolean)
    .join(' – ')
  function discard(): void {
    if (hidden === 'all') discardUnsent(conversationId)
    else if (hidden) forgetUnsent(conversationId)
    else emptyComposer(conversationId)
  }
  return (
    <div className="flex w-full flex-wrap items-center justify-center gap-x-3 text-center text-small text-text-secondary">
      <p className="line-clamp-2 min-w-0 [overflow-wrap:anywhere]">
        <DotJoined parts={[t('message.notSent'), words && <bdi key="words">{words}</bdi>]} />
      </p>
      <button
        type="button"
        disabled={!isSettled}
        onClick={discard}
        className="min-h-tap px-2 font-semibold text-teal"
      >
        {common('actions.discard')}
      </button>
    </div>
  )
}
