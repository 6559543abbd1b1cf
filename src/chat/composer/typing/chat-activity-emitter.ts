import { useEffect, useMemo } from 'react'
import { type Clock, systemClock } from '#core/page/clock.ts'
import type { ActivityKind } from '#realtime/chat/activity.ts'
import { activityChannel } from '#realtime/chat/activity-channel.ts'

/** Receivers forget an activity after eight seconds: typing and all others are repeated well before. */
const TYPING_START_EVERY_MS = 3000
const REPEAT_EVERY_MS = 3500
const TYPING_ENDS_AFTER_MS = 4500

interface EmitterParts {
  channel: Pick<typeof activityChannel, 'emit'>
  clock: Clock
}

/** Tells the others in one conversation what the person here is doing. */
export function createChatActivityEmitter(
  conversationId: string,
  isEnabled: boolean,
  { channel, clock }: EmitterParts,
) {
  let isTyping = false
  let lastTypingStart = Number.NEGATIVE_INFINITY
  let idleTimer: unknown
  const ongoing = new Map<ActivityKind, unknown>()

  const send = (kind: ActivityKind, state: 'start' | 'stop') =>
    channel.emit(conversationId, kind, state)

  function stopTyping(): void {
    clock.clearTimeout(idleTimer)
    if (!isTyping) return
    isTyping = false
    lastTypingStart = Number.NEGATIVE_INFINITY
    send('typing', 'stop')
  }

  function keepTelling(kind: ActivityKind): void {
    send(kind, 'start')
    ongoing.set(
      kind,
      clock.setTimeout(() => keepTelling(kind), REPEAT_EVERY_MS),
    )
  }

  function setOngoing(kind: ActivityKind, isOn: boolean): void {
    if (!isEnabled || isOn === ongoing.has(kind)) return
    if (isOn) {
      keepTelling(kind)
      return
    }
    clock.clearTimeout(ongoing.get(kind))
    ongoing.delete(kind)
    send(kind, 'stop')
  }

  return {
    /** To be called for every change of the text. */
    notifyTyping(hasText: boolean): void {
      if (!isEnabled) return
      if (!hasText) {
        stopTyping()
        return
      }
      const now = clock.now()
      if (now - lastTypingStart >= TYPING_START_EVERY_MS) {
        isTyping = true
        lastTypingStart = now
        send('typing', 'start')
      }
      clock.clearTimeout(idleTimer)
      idleTimer = clock.setTimeout(stopTyping, TYPING_ENDS_AFTER_MS)
    },
    stopTyping,
    /** Tells of something that lasts, such as a recording, again and again until it is switched off. */
    setOngoing,
    stopEverything(): void {
      stopTyping()
      for (const kind of [...ongoing.keys()]) setOngoing(kind, false)
    },
  }
}

export type ChatActivityEmitter = ReturnType<typeof createChatActivityEmitter>

/** An emitter for one conversation. What was begun there ends when the caller leaves it. */
export function useChatActivityEmitter(
  conversationId: string,
  isEnabled: boolean,
): ChatActivityEmitter {
  const emitter = useMemo(
    () =>
      createChatActivityEmitter(conversationId, isEnabled, {
        channel: activityChannel,
        clock: systemClock,
      }),
    [conversationId, isEnabled],
  )
  useEffect(() => emitter.stopEverything, [emitter])
  return emitter
}
