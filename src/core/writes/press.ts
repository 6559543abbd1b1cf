import { newUuid } from '#lib/write-ids.ts'
import { answeredStatusOf, isFinalStatus } from '../http/failure.ts'
import { answerWithin, type Clock } from '../page/clock.ts'
import { isSameContent } from '../page/same-content.ts'
import type { AnyWrite, Viewer } from './write.ts'

/** What presses with the same words share, until they are found. */
interface Mark {
  id: string
  known: unknown
  /** The first press that has it. */
  from: number
}

export interface Press {
  one: AnyWrite
  viewer: Viewer
  /** Rises with every press. */
  place: number
  mark: Mark
  failure: unknown
  /** When it was known that no answer comes. */
  unansweredSince: number
  /** Somebody has heard that nobody can tell. */
  isTold: boolean
  /** Somebody has heard that something else stands in its place. */
  isReplaced: boolean
}

let presses = 0

const isSetting = ({ one }: Press) => one.second === 'nothing'

const isSameWrite = (one: Press, other: Press) => isSameContent(one.one.carries, other.one.carries)

export interface Presses {
  /** Those without an answer, which may still arrive. The newest last. */
  open: Press[]
  /** Those that were saved while others were open. */
  saved: Press[]
}

export function newPress(
  one: AnyWrite,
  viewer: Viewer,
  { open, saved }: Presses,
  now: number,
): Press {
  const place = ++presses
  const press = {
    one,
    viewer,
    place,
    mark: { id: newUuid(), known: undefined, from: place },
    failure: null,
    unansweredSince: 0,
    isTold: false,
    isReplaced: false,
  }
  const same = open.find(
    (other) =>
      isSameWrite(other, press) &&
      mayStillArrive(other, now) &&
      saved.every(({ mark }) => mark !== other.mark),
  )
  return same ? { ...press, mark: same.mark } : press
}

/** When to look for a press without an answer. One that has not turned up by the last look never arrives. */
const LOOKS_AFTER_MS = [3000, 10_000, 30_000, 60_000, 120_000]
const LAST_LOOK_MS = 120_000

export const mayStillArrive = ({ unansweredSince }: Press, now: number) =>
  now - unansweredSince < LAST_LOOK_MS

/** In how many milliseconds to look next. After the last look, one that nobody could read is tried again. */
export function nextLookIn({ unansweredSince }: Press, now: number): number {
  const age = now - unansweredSince
  const next = LOOKS_AFTER_MS.find((after) => after > age)
  return next === undefined ? LAST_LOOK_MS : next - age
}

/** What `look` answers when nobody can tell for the moment. */
export const UNREADABLE = Symbol('unreadable')
/**
 * What `look` answers when nobody will ever know: the record is gone, or no longer for this person. Also for
 * `known`, where what stood before could not be read.
 */
export const CLOSED = Symbol('closed')

/** For `find`, where what stands there cannot tell one write from another. */
export class CannotTellError extends Error {
  override name = 'CannotTellError'
}

export const isFound = (found: unknown) =>
  found !== null && found !== undefined && found !== UNREADABLE && found !== CLOSED

/** Looks for some of a press's words; null when they are not there. */
export async function look(press: Press, { open, saved }: Presses, words = press.one.carries) {
  const { one, mark } = press
  if (!one.find || one.isQuiet || mark.known === CLOSED) return CLOSED
  const isSame = (other: Press) => isSameWrite(other, press)
  const beyond = saved.filter(
    (other) => other !== press && isSame(other) && other.place >= mark.from,
  ).length
  try {
    const found = (await one.find({ known: mark.known, id: mark.id, words, beyond })) || null
    return found && one.isOnly && !open.every(isSame) ? CLOSED : found
  } catch (failure) {
    const isOver = failure instanceof CannotTellError || isFinalStatus(answeredStatusOf(failure))
    return isOver ? CLOSED : UNREADABLE
  }
}

/** How long a press waits for a read that only helps it. */
export const PATIENCE_MS = 3000

/** Reads what stands before a write. Throws where that must not be sent without it. */
export async function readKnown({ one, mark, place }: Press, clock: Clock): Promise<void> {
  const isDouble = one.second === 'double'
  // The same addition is known by what stood before its first press.
  const isRead = one.second !== 'nothing' && mark.from < place && mark.known !== CLOSED
  if (!one.known || isRead) return
  try {
    const reading = Promise.resolve(one.known()).then((known) => ({ known }))
    const read = await (isDouble ? answerWithin(clock, PATIENCE_MS, reading) : reading)
    mark.known = read ? read.known : CLOSED
  } catch (failure) {
    if (!isDouble) throw failure
    mark.known = CLOSED
  }
}

/** Reads again what shows the record. */
export async function readAgain({ refresh }: AnyWrite): Promise<void> {
  try {
    await refresh?.()
  } catch {
    // The screen that reads it says so.
  }
}

type Fields = Record<string, unknown>

/** The words of what is no record count as one field. */
const ALL = ''

const touches = ({ one }: Press, field: string) =>
  !one.isRecord || field === ALL || field in (one.carries as Fields)

const wordsFor = ({ one }: Press, field: string) =>
  one.isRecord ? (one.carries as Fields)[field] : one.carries

/** Some of a press's words, or null where none are meant. */
function wordsOf({ one }: Press, isMeant: (field: string) => boolean): { words: unknown } | null {
  if (!one.isRecord) return isMeant(ALL) ? { words: one.carries } : null
  const fields = Object.entries(one.carries as Fields).filter(([field]) => isMeant(field))
  return fields.length > 0 ? { words: Object.fromEntries(fields) } : null
}

const isOvertaken = (press: Press, field: string, saved: Press[]) =>
  saved.some((newer) => newer.place > press.place && isSetting(newer) && touches(newer, field))

/** What no newer press has saved since. An addition stands beside whatever came later. */
export const leftOf = (press: Press, saved: Press[]) =>
  wordsOf(press, (field) => !isSetting(press) || !isOvertaken(press, field, saved))

function mayReplace(other: Press, press: Press, field: string): boolean {
  const { keptAsOne = [] } = press.one
  const together = keptAsOne.includes(field) ? keptAsOne : [field]
  const wordsIn = (one: Press) => together.map((each) => wordsFor(one, each))
  return (
    // A newer one does so where it only carries the field along, as it was read before.
    (other.place < press.place || !touches(other, field)) &&
    isSetting(other) &&
    together.some((each) => touches(other, each)) &&
    !isSameContent(wordsIn(other), wordsIn(press))
  )
}

/** What was saved by this press, and another one may still replace. */
export const threatened = (press: Press, open: Press[], saved: Press[]) =>
  isSetting(press) && !press.isReplaced
    ? wordsOf(
        press,
        (field) =>
          !isOvertaken(press, field, saved) &&
          open.some((other) => mayReplace(other, press, field)),
      )
    : null

/** An older addition has landed beside a newer one. */
export const standsBeside = (press: Press, saved: Press[]) =>
  !isSetting(press) && saved.some((newer) => newer.place > press.place && !isSetting(newer))

/** Who hears how a write ends: whoever wrote, if that screen is still there, and else the newest one. */
export function listenerOf(viewers: Viewer[], { viewer }: Press) {
  const isHere = viewers.includes(viewer)
  const other = isHere ? undefined : viewers[viewers.length - 1]
  return { listener: other ?? viewer, isHere, isShown: isHere || other !== undefined }
}
