/*
 * Builds the write that mutes a conversation or ends its mute, with the check of whether it took
 * effect. Sending and looking up both go through learn, which puts the answer into the query cache
 * and hands it to recordMute. The lookup compares that answer with the time and state noted when
 * the write was built, so muteWrite has to be called at the moment of the choice.
 */
import { keepAnswer } from '#core/cache/held-reads.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { muteQueryKey } from '#realtime/chat/mute-state.ts'
import {
  conversationSettingsApi,
  type MuteDuration,
  type MuteState,
} from '#realtime/conversations/conversations-client.ts'
import { recordMute } from './use-mute-state.ts'

const HOUR_MS = 3_600_000
const LENGTHS_MS = { '1h': HOUR_MS, '8h': 8 * HOUR_MS, '1d': 24 * HOUR_MS, '1w': 168 * HOUR_MS }
/** The service reckons the end by its own clock. */
const CLOCKS_DIFFER_BY_MS = HOUR_MS / 2

/** Whether a conversation is muted as it was asked for then, and was not before. */
export function isMutedAsAsked(
  duration: MuteDuration,
  askedAt: number,
  before: MuteState | undefined,
  { muted, muteUntil }: MuteState,
): boolean {
  if (duration === 'off') return muted !== true
  if (duration === 'forever') return muted === true && !muteUntil
  // An end that was there before belongs to an older mute, even where it lies close enough to
  // pass.
  if (!muted || !muteUntil || muteUntil === before?.muteUntil) return false
  const end = askedAt + LENGTHS_MS[duration]
  // For "1h" asked at 20:00 the end should be 21:00, so anything between 20:30 and 21:30 passes.
  // An unreadable date gives NaN, which fails the comparison.
  return Math.abs(Date.parse(muteUntil) - end) < CLOCKS_DIFFER_BY_MS
}

/** Shows everywhere what the service says, unless somebody else has signed in by then. */
async function learn(conversationId: string, answer: Promise<MuteState>): Promise<MuteState> {
  // Has to be taken before the wait, or it would compare the new person with themselves.
  const isSamePerson = samePersonCheck()
  const mute = await answer
  if (!isSamePerson()) return mute
  await keepAnswer(queryClient, muteQueryKey(conversationId), mute)
  recordMute(conversationId, mute)
  return mute
}

export function muteWrite(
  conversationId: string,
  duration: MuteDuration,
): Write<MuteState, void, MuteDuration> {
  const askedAt = Date.now()
  // Read before sending, since learn replaces this entry with the new state.
  const before = queryClient.getQueryData<MuteState>(muteQueryKey(conversationId))
  return {
    carries: duration,
    second: 'nothing',
    send: () => learn(conversationId, conversationSettingsApi.setMute(conversationId, duration)),
    async find() {
      const mute = await learn(conversationId, conversationSettingsApi.getMute(conversationId))
      return isMutedAsAsked(duration, askedAt, before, mute) ? mute : null
    },
  }
}
