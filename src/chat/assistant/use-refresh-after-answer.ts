import { useEffect, useRef } from 'react'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { lastBotMessageId } from '#lib/messages/bot-ids.ts'

/** The services may still be at what the assistant says that it has done. */
const SETTLED_AFTER_MS = 3000

/** What the assistant can have changed. */
const CHANGEABLE = [
  queryKeys.today.all,
  queryKeys.plan.all,
  queryKeys.family.all,
  queryKeys.care.all,
]

function refresh(): void {
  for (const queryKey of CHANGEABLE) void queryClient.invalidateQueries({ queryKey })
}

/** Reads again what a new message of the assistant may have changed elsewhere in the app. */
export function useRefreshAfterAnswer(messages: readonly ChatMessage[]): void {
  const isLoaded = messages.length > 0
  const newest = lastBotMessageId(messages)
  const before = useRef({ isLoaded, newest })
  useEffect(() => {
    // What an opened chat begins with is not new.
    const isNew = before.current.isLoaded && newest !== before.current.newest
    before.current = { isLoaded, newest }
    // Not stopped when the chat closes: the next page may be the one that shows the change.
    if (isNew) setTimeout(refresh, SETTLED_AFTER_MS)
  }, [isLoaded, newest])
}
