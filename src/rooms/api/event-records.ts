/*
 * Declares the records for events, their rosters and their comments, and builds them from
 * unchecked answers of the services. Items of a list that lack their id become null, so that the
 * list reader can tell them apart from good ones; a public event is built in any case, and its
 * callers look at the id. Both kinds of event take their common fields from one function.
 * Statuses, roles and times stay plain text as they were sent, so a value unknown to the app
 * passes through.
 */
import { normalisePriceToman } from '#core/records/room.ts'
import {
  fieldsOf,
  flagOf,
  isRecord,
  listOf,
  nonEmptyTextOrNull,
  numberOf,
  numberOrNull,
  requiredRecord,
  textOf,
} from '#lib/readers.ts'

/** What the rooms service and the events service both say of an event. */
export interface EventFacts {
  /**
   * Can be empty in a `PublicEvent` made from an answer without an id; `roomEventOf` gives null in
   * that case.
   */
  eventId: string
  title: string
  description: string
  /** "scheduled", "live", "ended" or "cancelled". */
  status: string
  /**
   * Kept as text and not checked to be a date.
   */
  startAt: string
  /** 0 where no length is expected. */
  durationMinutes: number
  /** "video" or "voice". */
  mediaKind: string
  /** Null where the service doesn't say. */
  recorded: boolean | null
}

export interface RoomEvent extends EventFacts {
  /**
   * On unless the service sends exactly false: a missing field or null leaves it on. The same
   * holds for comments.
   */
  raiseHandEnabled: boolean
  commentsEnabled: boolean
  /** The roster's `myState` wins over this and the next two. */
  isSpeaker: boolean
  handRaised: boolean
  stageInvited: boolean
  reminderSet: boolean
}

export interface PublicEvent extends EventFacts {
  /** Empty when the event cannot be opened. */
  roomId: string
  roomTitle: string
  scope: string
  /** Anything but "paid" is free. */
  access: string
  priceToman: number | null
  registered: boolean
  registrationCount: number
  seatsTaken: number
  /**
   * Null, not 0, where no number was sent, so that a missing limit isn't taken for an event
   * without seats.
   */
  capacity: number | null
  /** Until then a seat is held for this person. */
  holdExpiresAt: string | null
  /** `status`: "recording", "processing", "ready", "failed" or "none". */
  recording: { status: string; durationMs: number } | null
}

export interface RosterEntry {
  userId: string
  displayName: string
  role: string
  muted: boolean
  sharing: boolean
}

export interface RaisedHand {
  userId: string
  displayName: string
  position: number
}

/**
 * The asking person's own part in the event. It is null as a whole where the service sends none;
 * within it, each flag is read by itself.
 */
export interface RosterSelfState {
  onStage: boolean
  handRaised: boolean
  stageInvited: boolean
  canShare: boolean
  sharing: boolean
  muted: boolean
}

export interface EventRoster {
  stage: RosterEntry[]
  audienceCount: number
  /** Only the room's staff are sent the raised hands: that is how they are known. */
  isStaff: boolean
  raisedHands: RaisedHand[]
  /**
   * The number the service sends wins over the length of `raisedHands`: two hands with a count of
   * 5 give 5, and two hands without a count give 2.
   */
  raisedHandCount: number
  myState: RosterSelfState | null
}

export interface EventComment {
  commentId: string
  userId: string
  displayName: string
  /**
   * Null where there is none, unlike the role in `RosterEntry`, which is then an empty text.
   */
  role: string | null
  text: string
  createdAt: string
  /**
   * A removed comment stays in the list with this mark, and its text is passed on as sent.
   */
  removed: boolean
  replyToSnippet: string | null
}

export interface EventCommentPage {
  comments: EventComment[]
  /** Leads to older comments. */
  nextCursor: string | null
}

/**
 * Refuses nothing, so the caller decides whether an event without an id is acceptable. `recorded`
 * has three outcomes: only a real boolean is taken, so a missing field or the text "true" gives
 * null and not false.
 */
function eventFactsOf(value: unknown): EventFacts {
  const event = fieldsOf(value)
  return {
    eventId: textOf(event.eventId),
    title: textOf(event.title),
    description: textOf(event.description),
    status: textOf(event.status),
    startAt: textOf(event.startAt),
    durationMinutes: numberOf(event.durationMinutes),
    mediaKind: textOf(event.mediaKind),
    recorded: typeof event.recorded === 'boolean' ? event.recorded : null,
  }
}

/**
 * Gives null without an id. From an id alone it makes an event with raised hands and comments
 * allowed and the four flags about the person off.
 */
export function roomEventOf(value: unknown): RoomEvent | null {
  if (!isRecord(value) || !textOf(value.eventId)) return null
  return {
    ...eventFactsOf(value),
    raiseHandEnabled: value.raiseHandEnabled !== false,
    commentsEnabled: value.commentsEnabled !== false,
    isSpeaker: flagOf(value.isSpeaker),
    handRaised: flagOf(value.handRaised),
    stageInvited: flagOf(value.stageInvited),
    reminderSet: flagOf(value.reminderSet),
  }
}

/**
 * Does not return null, even for an answer that is no record; whoever needs a real event must
 * check `eventId`, as a list of events does.
 */
export function normalisePublicEvent(value: unknown): PublicEvent {
  const event = fieldsOf(value)
  const { recording } = event
  return {
    ...eventFactsOf(event),
    roomId: textOf(event.roomId),
    roomTitle: textOf(event.roomTitle),
    scope: textOf(event.scope),
    access: textOf(event.access),
    priceToman: normalisePriceToman(event.priceToman),
    registered: flagOf(event.registered),
    registrationCount: numberOf(event.registrationCount),
    seatsTaken: numberOf(event.seatsTaken),
    capacity: numberOrNull(event.capacity),
    holdExpiresAt: nonEmptyTextOrNull(event.holdExpiresAt),
    recording: isRecord(recording)
      ? { status: textOf(recording.status), durationMs: numberOf(recording.durationMs) }
      : null,
  }
}

/**
 * An entry without a user can't be matched to anybody, so it becomes null. Raised hands follow the
 * same rule.
 */
function rosterEntryOf(value: unknown): RosterEntry | null {
  if (!isRecord(value) || !textOf(value.userId)) return null
  return {
    userId: textOf(value.userId),
    displayName: textOf(value.displayName),
    role: textOf(value.role),
    muted: flagOf(value.muted),
    sharing: flagOf(value.sharing),
  }
}

function raisedHandOf(value: unknown): RaisedHand | null {
  if (!isRecord(value) || !textOf(value.userId)) return null
  return {
    userId: textOf(value.userId),
    displayName: textOf(value.displayName),
    position: numberOf(value.position),
  }
}

/**
 * Staff are told by the presence of a field, not by its content, so a roster with `raisedHands`
 * null still counts as one for staff, while one with neither field does not. Comparing with
 * undefined is what keeps these two apart; a test for truth would also lose a count of 0.
 */
export function eventRosterOf(value: unknown): EventRoster {
  const roster = requiredRecord(value)
  const { myState } = roster
  // Read before the record is built, because its length stands in for a count that wasn't sent.
  const raisedHands = listOf(roster.raisedHands, raisedHandOf)
  return {
    stage: listOf(roster.stage, rosterEntryOf),
    audienceCount: numberOf(roster.audienceCount),
    isStaff: roster.raisedHands !== undefined || roster.raisedHandCount !== undefined,
    raisedHands,
    raisedHandCount: numberOrNull(roster.raisedHandCount) ?? raisedHands.length,
    myState: isRecord(myState)
      ? {
          onStage: flagOf(myState.onStage),
          handRaised: flagOf(myState.handRaised),
          stageInvited: flagOf(myState.stageInvited),
          canShare: flagOf(myState.canShare),
          sharing: flagOf(myState.sharing),
          muted: flagOf(myState.muted),
        }
      : null,
  }
}

/**
 * Only the id is required. A comment without a name or text is kept, with those fields empty.
 */
export function eventCommentOf(value: unknown): EventComment | null {
  if (!isRecord(value) || !textOf(value.commentId)) return null
  return {
    commentId: textOf(value.commentId),
    userId: textOf(value.userId),
    displayName: textOf(value.displayName),
    role: nonEmptyTextOrNull(value.role),
    text: textOf(value.text),
    createdAt: textOf(value.createdAt),
    removed: flagOf(value.removed),
    replyToSnippet: nonEmptyTextOrNull(value.replyToSnippet),
  }
}
