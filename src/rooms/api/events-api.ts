/*
 * Reads public events, registers people for them and fetches links to recordings, all below one
 * base address. The methods send their requests through the shared helpers and turn the answers,
 * which come in several shapes, into fixed records. A failed request rejects to the caller, who
 * can get a code, a message and a status from it with `eventsApiError`.
 */
import { apiBaseUrl } from '#core/config/runtime-config.ts'
import { errorBodyOf, statusOf } from '#core/http/failure.ts'
import { roomsErrorOf } from '#core/records/room.ts'
import { fieldsOf, flagOf, isRecord, listOf, nonEmptyTextOrNull, textOf } from '#lib/readers.ts'
import { normalisePublicEvent, type PublicEvent } from './event-records.ts'
import { requestsBelow } from './requests.ts'

const EVENTS_BASE = `${apiBaseUrl}/chat-v2/events`

export interface PublicEventPage {
  events: PublicEvent[]
  nextCursor: string | null
}

/**
 * `registration` is absent where the service sent none. Its status may be something like "held",
 * with `registered` false.
 */
export interface RegistrationResult {
  registered: boolean
  registration?: { status: string }
}

export interface RecordingLink {
  url: string
  expiresAt: string | null
}

/**
 * Inside the methods below, `get` and `shareCard` mean these helpers, not the methods of the same
 * name.
 */
const { get, post, shareCard } = requestsBelow(EVENTS_BASE)

function identifiedEventOf(value: unknown): PublicEvent | null {
  const event = normalisePublicEvent(value)
  return event.eventId ? event : null
}

/** The public events of all rooms. */
export const eventsApi = {
  // Hand `nextCursor` back as `cursor` to get the following page; null means that none was named.
  async list({ cursor }: { cursor?: string } = {}): Promise<PublicEventPage> {
    const body = await get([], { params: { scope: 'public', cursor } })
    const page = Array.isArray(body) ? { events: body } : fieldsOf(body)
    return {
      events: listOf(page.events ?? page.items, identifiedEventOf),
      nextCursor: nonEmptyTextOrNull(page.nextCursor ?? page.cursor),
    }
  },

  async get(eventId: string): Promise<PublicEvent> {
    const body = fieldsOf(await get([eventId]))
    // The event may be wrapped in `event` or be the answer itself.
    const event = identifiedEventOf(body.event ?? body)
    if (!event) throw new Error('The answer holds no event')
    return event
  },

  /** Registering for a paid event is refused with the address of the bank: see `PaymentRequired`. */
  async register(eventId: string): Promise<RegistrationResult> {
    const body = await post([eventId, 'register'])
    const registration = isRecord(body.registration)
      ? { status: textOf(body.registration.status) }
      : undefined
    // Without a status, success itself counts as registered: {} gives true and a status of "held"
    // gives false. A `registered` in the answer overrides both.
    const byStatus = !registration?.status || registration.status === 'registered'
    return { registered: flagOf(body.registered ?? byStatus), registration }
  },

  // Has no such fallback, so an answer without the field gives false.
  unregister: async (eventId: string): Promise<RegistrationResult> => ({
    registered: flagOf((await post([eventId, 'unregister'])).registered),
  }),

  async recordingUrl(eventId: string): Promise<RecordingLink> {
    const body = fieldsOf(await get([eventId, 'recording-url']))
    // An empty `url` falls through to `recordingUrl` as well, which `??` would not do.
    const url = textOf(body.url) || textOf(body.recordingUrl)
    if (!url) throw new Error('recording url missing')
    return { url, expiresAt: nonEmptyTextOrNull(body.expiresAt) }
  },

  async shareCard(eventId: string): Promise<PublicEvent | null> {
    const card = await shareCard(eventId)
    return card && normalisePublicEvent(card)
  },
}

/** Why the events service refused; it may name its code `error`. */
export function eventsApiError(error: unknown) {
  const { code, message } = roomsErrorOf(error)
  const body = errorBodyOf(error)
  // Used only if `roomsErrorOf` finds no code. Where `message` is a record, `error` is not taken
  // for a code, and an empty text becomes undefined.
  const named = isRecord(body.message) ? '' : textOf(body.error)
  return { code: code ?? (named || undefined), message, status: statusOf(error) ?? undefined }
}
