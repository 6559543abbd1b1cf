import { MessageCircle } from 'lucide-react'
import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { Badge } from '#ui/controls/Badge.tsx'
import { Dialled } from '#ui/text/Dialled.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { liveTheme } from '../../rules/live-theme.ts'
import { nameOf } from '../parts/LiveFace.tsx'
import { stripClass } from '../parts/strip.ts'
import { flattenEventComments, useEventComments } from './use-event-comments.ts'

const POLL_MS = 15_000

export function LastComment(props: { roomId: string; eventId: string; onPress(): void }) {
  const { t, i18n } = useTranslation('rooms')
  const { data } = useEventComments(props.roomId, props.eventId, { refetchInterval: POLL_MS })
  const comments = useMemo(() => flattenEventComments(data?.pages), [data])
  const last = comments[comments.length - 1]
  if (!last) return null
  return (
    <button
      type="button"
      onClick={props.onPress}
      className={`${stripClass} ${liveTheme.pillHover}`}
    >
      <MessageCircle aria-hidden="true" className={liveTheme.sub} />
      <bdi className="max-w-[45%] flex-none truncate font-bold">{nameOf(last)}</bdi>
      <bdi className="truncate">
        <Dialled text={last.removed ? t('liveV2.commentRemoved') : last.text} />
      </bdi>
      <Badge className="ms-auto text-live-text">
        {localizeDigits(comments.length, i18n.language)}
      </Badge>
    </button>
  )
}
