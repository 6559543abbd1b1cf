import { useCallStore } from '#core/live/call-store.ts'
import { type HostedSession, useHostedSessionStore } from '#core/live/hosted-session-store.ts'
import { type LiveEventRef, useLiveEventStore } from '#core/live/live-event-store.ts'
import { sessionLock } from '#core/live/session-lock.ts'
import type { ActiveCallSession } from '#core/records/call.ts'
import { Lifetime } from '../lifetime.ts'
import { useSessionQuestion } from './question.ts'
import type { Session } from './session.ts'

/** On whose behalf a session has the microphone and the conversation socket. */
export interface SessionClaim {
  kind: 'call' | 'conference' | 'event' | 'hosted'
  /** Of the call, the conversation, the event or the plan's step. */
  id: string
  /** The session had to make way, or was not let in: its screen has nothing left to show. */
  onEnd?(): unknown
}

/** How the service of each kind is told of an end, once the store has let go. */
interface Endings {
  call(session: ActiveCallSession): unknown
  event(event: LiveEventRef): unknown
  hosted(session: HostedSession): unknown
}

const endings: Partial<Endings> = {}
let running: ({ claim: SessionClaim } & Pick<Session, 'life' | 'displace'>) | null = null

/** Called by the file that puts such a session into its store: it must end also without its screen. */
export function registerSessionEnd<Kind extends keyof Endings>(
  kind: Kind,
  end: Endings[Kind],
): void {
  endings[kind] = end
}

/** Notes whose session the engine runs, so that it can be ended to make way for another, in any tab. */
export function claimSession(
  claim: SessionClaim,
  { life, displace }: Pick<Session, 'life' | 'displace'>,
): void {
  running = { claim, life, displace }
  // The service knows people, not tabs: it would hang up the one that goes on.
  const giveBack = sessionLock.take(claim.id, (isForSame) =>
    isForSame ? displace() : endOtherSessionsHere(),
  )
  life.onEnd(() => {
    giveBack()
    if (running?.life === life) running = null
  })
}

/** Falls silent at once, as another of the person's devices goes on with this session. */
export function displaceSession(id: string): void {
  if (running?.claim.id === id) running.displace()
}

function othersThan(enteringId?: string) {
  const { activeSession } = useCallStore.getState()
  const { live, exitLiveEvent } = useLiveEventStore.getState()
  const { active, exitSession } = useHostedSessionStore.getState()
  const sessions: { id: string; letGo(): void; tell(): unknown }[] = []
  if (running) {
    const { claim, life } = running
    sessions.push({ id: claim.id, letGo: () => life.end(), tell: () => claim.onEnd?.() })
  }
  if (activeSession) {
    const id = activeSession.call.callId
    const letGo = () => useCallStore.getState().endSession(null)
    sessions.push({ id, letGo, tell: () => endings.call?.(activeSession) })
  }
  if (live) {
    const id = live.eventId
    sessions.push({ id, letGo: () => exitLiveEvent(id), tell: () => endings.event?.(live) })
  }
  if (active) {
    const id = active.stepId
    sessions.push({ id, letGo: () => exitSession(id), tell: () => endings.hosted?.(active) })
  }
  return sessions.filter(({ id }) => id !== enteringId)
}

/** The call, conference, event or step that is being entered never conflicts with itself. */
export const hasConflictHere = (enteringId?: string) => othersThan(enteringId).length > 0

/** Asks the other tabs too. */
export const hasConflictingSession = async (enteringId?: string) =>
  hasConflictHere(enteringId) || (await sessionLock.isTaken(enteringId))

/** Devices and stores are free when it returns; it completes when the services know. Never fails. */
export async function endOtherSessionsHere(enteringId?: string): Promise<void> {
  await Promise.allSettled(
    othersThan(enteringId).map(async ({ letGo, tell }) => {
      letGo()
      await tell()
    }),
  )
}

/** Ends them in every tab. Answers whether the way is free: others may have begun since. */
export async function endOtherSessions(enteringId?: string): Promise<boolean> {
  const ending = endOtherSessionsHere(enteringId)
  const isFree = await sessionLock.clear(enteringId)
  await ending
  return isFree && !hasConflictHere(enteringId)
}

/** Whether the way is free: asks before it ends a running session. No once `wanted` is over. */
export async function askToEndOtherSessions(
  enteringId?: string,
  wanted = new Lifetime(),
): Promise<boolean> {
  if (!(await hasConflictingSession(enteringId))) return !wanted.isOver
  useSessionQuestion.getState().question?.cancel()
  const life = new Lifetime(wanted)
  try {
    await life.wait(
      new Promise<void>((confirm) => {
        useSessionQuestion.setState({
          question: { confirm, cancel: () => life.end() },
          isEnding: false,
        })
        life.onEnd(() => useSessionQuestion.setState({ question: null }))
      }),
    )
    useSessionQuestion.setState({ isEnding: true })
    return await life.wait(endOtherSessions(enteringId))
  } catch {
    return false
  } finally {
    life.end()
  }
}
