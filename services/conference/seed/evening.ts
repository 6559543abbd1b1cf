/*
 * Gives five seeded relatives a room that has already begun, and a channel beside it. The
 * conversation and its conference record are saved separately under one id; the channel gets no
 * such record.
 */
import { createChatStore } from '../../chat/store.ts'
import type { Ground } from '../../ground/ground.ts'
import { saveConference } from '../store.ts'

/** Always the same, so that the README can name its address. */
export const SEEDED_ROOM = 'family-evening'
export const INVITATION = 'دورهمی شروع شد. بیایید که همه منتظریم.'

const MINUTE_MS = 60_000
const LONG_AGO_MS = 90 * 24 * 60 * MINUTE_MS

/** Nika's relatives have a room that is live, and a channel. */
export function seedEvening(ground: Ground): void {
  const store = createChatStore(ground)
  const now = ground.clock.now()
  // flatMap drops a number without an account.
  const relatives = [1, 2, 3, 4, 5].flatMap(
    (digit) => ground.accounts.byPhone(`+98912111000${digit}`)?.uid ?? [],
  )
  // Taken by position: the first relative is host and owner, the third co-host.
  const [maryam = '', , parvin = ''] = relatives
  const theirs = { ownerId: maryam, createdAt: now - LONG_AGO_MS }

  store.create({ ...theirs, id: SEEDED_ROOM, type: 'room', title: 'دورهمی خانوادگی' }, relatives)
  // The start lies 24.5 minutes back, so the room is listed as active at once.
  saveConference(ground, SEEDED_ROOM, {
    host: [maryam],
    coHost: [parvin],
    summary: 'هر هفته از تازه‌های نیکا می‌گوییم.',
    links: ['https://example.org/first-words'],
    published_at: new Date(now - 24.5 * MINUTE_MS).toISOString(),
  })
  store.create({ ...theirs, type: 'channel', title: 'خبرهای خانواده' }, relatives)
}
