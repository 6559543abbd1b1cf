import { newUuid } from '#lib/write-ids.ts'
import { answeredStatusOf, isFinalStatus, wasRefused } from '../http/failure.ts'
import type { Viewer, Write } from './write.ts'

export type AnyWrite = Write<unknown, unknown>

/** A write that has left the form, until somebody knows what became of it. */
export interface Sent {
  one: AnyWrite
  id: string
  known: unknown
  viewer: Viewer
  failure: unknown
  unansweredSince: number
  /** What somebody has heard of it. */
  told: 'failed' | 'unsure' | null
  /** A later press, which has failed while this one may still arrive. */
  later: Sent | null
  /** Sent again because older words have taken its place, which stand there if this fails. */
  isAbove: boolean
}

export const newSent = (one: AnyWrite, viewer: Viewer, above?: Sent): Sent => ({
  one,
  id: newUuid(),
  known: above?.known,
  viewer,
  failure: null,
  unansweredSince: 0,
  told: null,
  later: null,
  isAbove: above !== undefined,
})

/** After no answer. What has not turned up by the last look can no longer arrive. */
const LOOKS_AFTER_MS = [3000, 10_000, 30_000, 60_000, 120_000]
export const LAST_LOOK_MS = 120_000

/** In how many milliseconds to look next, and nothing after the last look. */
export function nextLookIn({ unansweredSince }: Sent, now: number): number | undefined {
  const age = now - unansweredSince
  const next = LOOKS_AFTER_MS.find((after) => after > age)
  return next && next - age
}

/** What was refused is there by now, or never. */
export const mayStillArrive = (sent: Sent, now: number) =>
  !wasRefused(sent.failure) && nextLookIn(sent, now) !== undefined

/** Whoever has read that it was saved, or refused, has gone on, perhaps to another form of the same screen. */
export const hasEnded = ({ isAbove, told, failure }: Sent) =>
  isAbove || (told === 'failed' && wasRefused(failure))

/** Nobody can tell for the moment. */
export const UNREADABLE = Symbol('unreadable')
/** Nobody will be able to tell: the record is gone, or not for this person any more. */
export const CLOSED = Symbol('closed')

/** Null when there is nothing. */
export async function look({ one, known, id }: Sent): Promise<unknown> {
  try {
    return (await one.find?.(known, id)) || null
  } catch (failure) {
    return isFinalStatus(answeredStatusOf(failure)) ? CLOSED : UNREADABLE
  }
}

export const isFound = (found: unknown) =>
  found !== null && found !== UNREADABLE && found !== CLOSED

/** The first of them that has arrived. */
export async function firstFound(all: Sent[]) {
  const looks = await Promise.all(all.map(async (sent) => ({ sent, found: await look(sent) })))
  return looks.find(({ found }) => isFound(found)) ?? null
}

/** Who hears the end: whoever wrote, if that screen is still there, and else the newest one. */
export function listenerOf(viewers: Viewer[], { viewer }: Sent) {
  const isWanted = viewers.includes(viewer)
  const other = isWanted ? undefined : viewers[viewers.length - 1]
  return { listener: other ?? viewer, isWanted, isShown: isWanted || other !== undefined }
}

export async function readAgain({ refresh }: AnyWrite): Promise<void> {
  try {
    await refresh?.()
  } catch {
    // The screen that reads it says so.
  }
}
