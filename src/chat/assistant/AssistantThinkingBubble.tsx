import { useTranslation } from 'react-i18next'
import { BOT_DISPLAY_NAME } from '#lib/messages/bot-ids.ts'
import { isAssistantActivityKind } from '#realtime/chat/activity.ts'
import type { ActiveActor } from '#realtime/chat/use-chat-activity.ts'
import { BrandRoundMark } from '#ui/brand/BrandRoundMark.tsx'
import { useNow } from '#ui/time/use-now.ts'
import { assistantActivityLabel } from '../list/activity-text.ts'
import { bubbleWidthClass, chatBubbleLayout } from '../message/chat-bubble-layout.ts'

const DOT_DELAYS_MS = [0, 260, 520]
const PULSE_MS = 1600

interface AssistantThinkingBubbleProps {
  activity: ActiveActor | null
}

/** Says what the assistant is doing, where its answer will stand. */
export function AssistantThinkingBubble({ activity }: AssistantThinkingBubbleProps) {
  const { row, column, corners } = chatBubbleLayout(false)
  return (
    // Always there: a live region that comes together with its first words is not read out.
    <div aria-live="polite">
      {activity && (
        <div className={`pt-4 ${row}`}>
          <div className={`${column} ${bubbleWidthClass}`}>
            <div
              className={`flex items-center gap-2.5 border border-hairline bg-card px-3.5 py-2 text-small text-text-secondary ${corners}`}
            >
              <BrandRoundMark
                role="img"
                aria-hidden={undefined}
                aria-label={BOT_DISPLAY_NAME}
                className="text-[1.5rem]"
              />
              <PulsingDots />
              <ActivityLabel activity={activity} />
            </div>
          </div>
        </div>
      )}
    </div>
  )
}

function ActivityLabel({ activity: { kind, since } }: { activity: ActiveActor }) {
  const { t } = useTranslation('chat')
  const now = useNow(1000)
  return (
    <i>
      {isAssistantActivityKind(kind)
        ? assistantActivityLabel(kind, since, now)
        : t('activity.thinking')}
    </i>
  )
}

function PulsingDots() {
  return (
    <span aria-hidden="true" className="flex flex-none items-center gap-1">
      {DOT_DELAYS_MS.map((delay) => (
        <span
          key={delay}
          style={{ animationDelay: `${delay}ms`, animationDuration: `${PULSE_MS}ms` }}
          className="size-1.5 animate-pulse rounded-pill bg-teal motion-reduce:animate-none"
        />
      ))}
    </span>
  )
}
