import type { ConversationParticipant } from '#core/records/conversation.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { ASSISTANT_UID } from '#lib/messages/bot-ids.ts'
import { buildCallChipBody } from '#lib/messages/call-chip.ts'
import { flattenReactions } from '#realtime/messages/reactions.ts'
import type { OutboxEntry } from '#realtime/outbox/outbox-store.ts'

const ME = 'leila'

const en = {
  names: { leila: 'Leila', grandma: 'Grandma', maryam: 'Maryam Rastegar', sara: 'Sara Amini' },
  yalda: 'Happy Yalda, my dears 🍉',
  word: 'Nika said “water” three times today. When she wants something, wait a moment so that she can find her word.',
  dinner: 'She said it at dinner, too! I held the glass and waited.',
  mention: 'Well done @Leila! The new exercise is at https://example.org/rings (four rings).',
  rings: 'She dropped all four rings by herself!',
  film: 'I’ll send the film, too.',
  clinic: 'We’re at the clinic at 4 tomorrow.',
  answer: 'Tonight only one short exercise is left.',
  question: 'What is left for today?',
  care: 'Nika has eaten and is playing with her rings.',
}

const fa: typeof en = {
  names: { leila: 'لیلا', grandma: 'مادرجون', maryam: 'مریم رستگار', sara: 'سارا امینی' },
  yalda: 'یلدایتان مبارک، عزیزهای من 🍉',
  word: 'امروز نیکا سه بار خودش گفت «آب». وقتی چیزی می‌خواهد، چند لحظه صبر کنید تا کلمه‌اش را پیدا کند.',
  dinner: 'سر شام هم گفت! لیوان را نگه داشتم و صبر کردم.',
  mention: 'آفرین @لیلا! تمرین تازه اینجاست: https://example.org/rings (چهار حلقه).',
  rings: 'چهار حلقه را خودش انداخت!',
  film: 'فیلمش را هم می‌فرستم.',
  clinic: 'فردا ساعت ۴ کلینیک هستیم.',
  answer: 'امشب فقط یک تمرین کوتاه مانده است.',
  question: 'برای امروز چه مانده؟',
  care: 'نیکا غذایش را خورده و با حلقه‌هایش بازی می‌کند.',
}

const HOSTILE = [
  '<img src=x onerror=alert(1)> <b>&amp;</b> javascript:alert(1) http://',
  `https://example.org/${')'.repeat(400)}`,
  `\u202eevil\u202c \u2066\u2067 ${'آ\u0651\u064e'.repeat(30)}`,
  'w'.repeat(400),
]

type Samples = Record<string, ChatMessage[]>

/** A conversation as it could be, in the language of the page. */
export function sampleMessages(language: string, picture: string, voice: string) {
  const text = language === 'fa' ? fa : en
  let count = 0
  const message = (senderId: string, rest: Partial<ChatMessage>): ChatMessage => {
    count += 1
    return {
      ...{ _id: `sample-${count}`, sender: { userId: senderId }, senderId, type: 'text', text: '' },
      ...{ attachments: [], replyTo: null, reactions: [], batchId: 'sample' },
      ...{ editedAt: null, deletedAt: null, expiresAt: null, editableUntil: '2100-01-01' },
      createdAt: new Date(2026, 11, 22, 20, 30 + count).toISOString(),
      ...rest,
    }
  }
  const reactions = (given: Record<string, number[]>) => flattenReactions(given)
  const event = (record: Record<string, unknown>) =>
    message('maryam', { type: 'system', text: JSON.stringify(record) })
  const call = (senderId: string, outcome: 'missed' | 'ended') =>
    message(senderId, {
      text: buildCallChipBody({
        ...{ roomId: 'sample', callType: outcome === 'ended' ? 'video' : 'voice' },
        ...{ callerId: senderId, callerName: '', createdAt: '', outcome },
      }),
    })
  const relay = {
    ...{ kind: 'family_relay', relay_id: 'relay', from_uid: 'grandma' },
    ...{ from_name: text.names.grandma, text: text.yalda },
  }
  const word = message('maryam', {
    text: text.word,
    reactions: reactions({ leila: [2], sara: [2], grandma: [2], reza: [8], baran: [8] }),
  })
  const voiceNote = { kind: 'voice', meta: { url: voice, durationMs: 12_000 } }
  const photo = { url: picture, files: ['four-rings.png'], width: 1700, height: 1000 }

  const samples = {
    family: [
      message('grandma', { text: text.yalda, reactions: reactions({ leila: [2], sara: [2] }) }),
      message(ME, { attachments: [voiceNote] }),
      word,
      message(ME, { text: text.dinner, replyTo: word._id }),
      message('sara', { text: text.mention }),
      message('sara', {
        attachments: [{ kind: 'image', meta: photo }],
        commentCount: 2,
        reactions: reactions({ leila: [], maryam: [1] }),
      }),
      message(ME, { text: text.rings, editedAt: '2026-12-22' }),
      message(ME, { text: text.film }),
    ],
    events: [
      event({ event: 'member-added', actorId: 'maryam', targetIds: [ME, 'sara'] }),
      message('sara', { deletedAt: '2026-12-22' }),
      message(ME, { deletedAt: '2026-12-22', text: '[[moderation:removed]]' }),
      call('grandma', 'missed'),
      call(ME, 'ended'),
      message('sara', { type: 'care_notify', text: text.care }),
      message(ASSISTANT_UID, { type: 'family_relay', text: JSON.stringify(relay) }),
      message(ME, { type: 'system', text: 'hello' }),
      ...HOSTILE.map((hostile, index) => message(index % 2 ? ME : 'sara', { text: hostile })),
    ],
    assistant: [
      message(ME, { text: text.question }),
      message(ASSISTANT_UID, { text: `${text.answer}\nOPEN-PAGE settings`, reactions: [] }),
    ],
  } satisfies Samples

  const participants: ConversationParticipant[] = Object.entries(text.names).map(
    ([userId, name]) => ({ userId, name }),
  )
  const pending = (
    messageId: string,
    status: OutboxEntry['status'],
    body: string,
  ): OutboxEntry => ({
    ...{ conversationId: 'sample', messageId, type: 'text', text: body, files: [], status },
    createdAt: new Date(2026, 11, 22, 21, 6).toISOString(),
  })
  const recording = new File([], 'voice.webm')
  return {
    me: ME,
    participants,
    ...samples,
    pending: [
      {
        ...pending('pending-1', 'uploading', ''),
        files: [
          { file: new File([], 'four-rings.png'), kind: 'image', previewUrl: picture },
          { file: recording, kind: 'voice', extraMeta: { durationMs: 12_000 } },
        ],
      },
      pending('pending-2', 'sending', text.film),
      pending('pending-3', 'failed', text.clinic),
    ] satisfies OutboxEntry[],
  }
}
