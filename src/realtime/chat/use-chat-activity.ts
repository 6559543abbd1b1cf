import { useEffect, useMemo, useReducer } from 'react'
import { type ActivityKind, isCurrent, useActivityStore } from './activity.ts'

const TICK_MS = 1000

export interface ActiveActor {
  userId: string
  kind: ActivityKind
  /** When this person's present run of activity began. */
  since: number
}

const NOBODY: readonly ActiveActor[] = []

/** Who else is doing something in the conversation right now. */
export function useChatActivity(
  conversationId: string | null | undefined,
  selfId: string | null | undefined,
): readonly ActiveActor[] {
  const actors = useActivityStore((state) => state.byConversation.get(conversationId ?? ''))
  const [tick, nextTick] = useReducer((count: number) => count + 1, 0)

  // biome-ignore lint/correctness/useExhaustiveDependencies: an entry ends with time alone
  const active = useMemo(() => {
    const now = Date.now()
    const current = [...(actors ?? [])].filter(
      ([userId, activity]) => userId !== selfId && isCurrent(activity, now),
    )
    if (current.length === 0) return NOBODY
    return current.map(([userId, { kind, since }]) => ({ userId, kind, since }))
  }, [actors, selfId, tick])

  const isAnybodyActive = active.length > 0
  useEffect(() => {
    if (!isAnybodyActive) return undefined
    const timer = setInterval(nextTick, TICK_MS)
    return () => clearInterval(timer)
  }, [isAnybodyActive])

  return active
}
