import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { storeFile } from '../../attachments/store-file.ts'
import type { Ground } from '../../ground/ground.ts'
import { ASSISTANT_UID } from '../../people/service.ts'
import type { Attachment } from '../attachments.ts'
import { createChatStore, directId } from '../store.ts'
import { type Line, PICTURE, type Speaker, TALKS, type Talk, VOICE } from './talk.ts'
import { hummedTune, VOICE_MS } from './voice.ts'

const DAY_MS = 24 * 60 * 60 * 1000
const TEHRAN_MS = 3.5 * 60 * 60 * 1000

const picture = readFileSync(join(import.meta.dirname, 'rings.jpg'))
const tune = hummedTune()

const FILES = {
  [PICTURE]: {
    bytes: picture,
    kind: 'image',
    mime: 'image/jpeg',
    name: 'rings.jpg',
    shape: { width: 1040, height: 780 },
  },
  [VOICE]: {
    bytes: tune,
    kind: 'voice',
    mime: 'audio/wav',
    name: 'voice.wav',
    shape: { durationMs: VOICE_MS },
  },
}

/** What the people have said to each other before anybody signs in. */
export function seedConversations(ground: Ground): void {
  const { db, clock, accounts, random } = ground
  const store = createChatStore(ground)
  const today = Math.floor((clock.now() + TEHRAN_MS) / DAY_MS) * DAY_MS - TEHRAN_MS

  function uidOf(speaker: Speaker): string {
    if (speaker === 'assistant') return ASSISTANT_UID
    const account = accounts.byPhone(`+98912111000${speaker}`)
    if (!account) throw new Error(`The seed has nobody with the last digit ${speaker}`)
    return account.uid
  }

  const timeOf = ([daysAgo, time]: Line) =>
    today - daysAgo * DAY_MS + Date.parse(`1970-01-01T${time}Z`)

  function attach(said: keyof typeof FILES, uid: string, conversationId: string): Attachment {
    const { bytes, kind, mime, name, shape } = FILES[said]
    const id = storeFile(ground, uid, conversationId, FILES[said])
    return { kind, ref: id, fileId: id, name, size: bytes.length, mime, ...shape }
  }

  function careWindow(): string {
    const hour = (hours: number) => new Date(today + DAY_MS + hours * 3_600_000).toISOString()
    return JSON.stringify({ windowId: random.id(), startsAt: hour(16), endsAt: hour(20) })
  }

  function begin({ people, title, isCare, lines }: Talk): string {
    const uids = people.map(uidOf)
    const [first = '', second = ''] = uids
    const createdAt = lines[0] ? timeOf(lines[0]) : today
    const given = title
      ? ({ type: 'group', title, ownerId: first } as const)
      : ({ type: 'direct', id: directId(first, second) } as const)
    const { id } = store.create(
      { ...given, createdAt, careWindow: isCare ? careWindow() : null },
      uids,
    )
    if (title) {
      const event = isCare ? 'care-group-created' : 'group-created'
      const body = JSON.stringify({ event, actorId: first })
      store.add({ conversationId: id, senderId: first, type: 'system', body, createdAt })
    }
    return id
  }

  for (const talk of TALKS) {
    const conversationId = begin(talk)
    for (const line of talk.lines) {
      const [, , speaker, said] = line
      const senderId = uidOf(speaker)
      const file =
        said === PICTURE || said === VOICE ? attach(said, senderId, conversationId) : null
      const { id } = store.add({
        conversationId,
        senderId,
        body: file ? '' : said,
        attachments: JSON.stringify(file ? [file] : []),
        createdAt: timeOf(line),
      })
      if (said !== PICTURE) continue
      for (const fan of [1, 3] as const)
        db.put('reactions', { messageId: id, uid: uidOf(fan), code: 1 })
    }
    if (talk.people.includes('assistant')) {
      const uid = uidOf(talk.people[0] ?? 1)
      db.put('assistantProfiles', { uid, consent: 'ACCEPTED', locale: null })
    }
    const lastSeq = store.find(conversationId)?.lastSeq ?? 0
    for (const member of store.membersOf(conversationId)) {
      const isWriter = member.uid === uidOf(talk.lines.at(-1)?.[2] ?? 1)
      const seenSeq = isWriter ? lastSeq : lastSeq - (talk.unread ?? 0)
      store.changeMember(member, { seenSeq, deliveredSeq: lastSeq })
    }
  }
}
