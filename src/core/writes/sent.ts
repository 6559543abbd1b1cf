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
  /** What a screen has been told of its failure. */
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

/** When to look for a write without an answer. One that has not turned up by the last look never arrives. */
const LOOKS_AFTER_MS = [3000, 10_000, 30_000, 60_000, 120_000]
export const LAST_LOOK_MS = 120_000

/** In how many milliseconds to look next, and nothing after the last look. */
export function nextLookIn({ unansweredSince }: Sent, now: number): number | undefined {
  const age = now - unansweredSince
  const next = LOOKS_AFTER_MS.find((after) => after > age)
  return next && next - age
}

/** Whether a write may be made later than now. One that was refused is there already, or never will be. */
export const mayStillArrive = (sent: Sent, now: number) =>
  !wasRefused(sent.failure) && nextLookIn(sent, now) !== undefined

/**
 * Whether the end of a write was told before. Whoever has read that it was saved, or refused, has gone on,
 * perhaps to another form of the same screen.
 */
export const hasEnded = ({ isAbove, told, failure }: Sent) =>
  isAbove || (told === 'failed' && wasRefused(failure))

/** What `look` answers when nobody can tell for the moment. */
export const UNREADABLE = Symbol('unreadable')
/** What `look` answers when nobody will ever know: the record is gone, or no longer for this person. */
export const CLOSED = Symbol('closed')

/** Reads what a write has left behind; null when there is nothing. */
export async function look({ one, known, id }: Sent): Promise<unknown> {
  try {
    return (await one.find?.(known, id)) || null
  } catch (failure) {
    return isFinalStatus(answeredStatusOf(failure)) ? CLOSED : UNREADABLE
  }
}

export const isFound = (found: unknown) =>
  found !== null && found !== UNREADABLE && found !== CLOSED

/** The first of these writes that has arrived, with what it has left behind. */
export async function firstFound(all: Sent[]) {
  const looks = await Promise.all(all.map(async (sent) => ({ sent, found: await look(sent) })))
  return looks.find(({ found }) => isFound(found)) ?? null
}

/** Who hears how a write ends: whoever wrote, if that screen is still there, and else the newest one. */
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
