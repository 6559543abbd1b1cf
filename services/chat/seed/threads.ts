import { createCareConnections } from '../../care/connections.ts'
import { setPractitionerConsent } from '../../familybot/practitioner-consent.ts'
import type { Ground } from '../../ground/ground.ts'
import { ASSISTANT_UID } from '../../people/service.ts'
import { ELHAM } from '../../testing/people.ts'
import { openThread } from '../practitioner-threads.ts'
import { createChatStore } from '../store.ts'

const MINUTE_MS = 60 * 1000
const HOUR_MS = 60 * MINUTE_MS

interface Exchange {
  /** The first name of the child; the general thread has none. */
  about?: string
  hoursAgo: number
  asked: string
  answered: string
  /** The children whom the answer offers to open. */
  offers?: string[]
  isUnread?: boolean
}

const EXCHANGES: readonly Exchange[] = [
  {
    hoursAgo: 50,
    asked: 'این هفته سراغ کدام مراجع‌ها بروم؟',
    answered: 'پیشنهاد می‌کنم از نیکا و کیان شروع کنید؛ هر دو تمرین باز دارند.',
    offers: ['نیکا', 'کیان'],
  },
  {
    about: 'نیکا',
    hoursAgo: 3,
    asked: 'نیکا موقع حلقه‌چینی زود خسته می‌شود. چه کنم؟',
    answered:
      'با سه حلقه شروع کنید و پیش از خسته شدنش تمام کنید. دو نوبت کوتاه بهتر از یک نوبت بلند است.',
    isUnread: true,
  },
  {
    about: 'آوا',
    hoursAgo: 26,
    asked: 'برای تعادل آوا چه بازی‌ای در خانه خوب است؟',
    answered: 'راه رفتن روی نواری که به زمین چسبانده‌اند؛ اول با گرفتن یک دست، بعد بدون کمک.',
  },
  {
    about: 'دلارام',
    hoursAgo: 24 * 25,
    asked: 'دلارام دکمه‌هایش را خودش می‌بندد. قدم بعد چیست؟',
    answered: 'زیپ کاپشن. اول شما سر زیپ را جا بیندازید و او بالا بکشد.',
  },
]

/** Elham has accepted her assistant, and has asked it a few things. */
export function seedThreads(ground: Ground): void {
  const store = createChatStore(ground)
  const uid = ground.accounts.byPhone(ELHAM)?.uid ?? ''
  const clients = createCareConnections(ground).ofPractitioner(uid)
  setPractitionerConsent(ground, uid, true)

  function refOf(name: string): string {
    const client = clients.find(({ childDisplayName }) => childDisplayName === name)
    if (!client) throw new Error(`The seed has no client ${name}`)
    return client.childRef
  }

  for (const { about, hoursAgo, asked, answered, offers = [], isUnread } of EXCHANGES) {
    const thread = openThread(ground, store, uid, about ? refOf(about) : null)
    const conversationId = thread.conversationRef
    const createdAt = ground.clock.now() - hoursAgo * HOUR_MS
    const body = [answered, ...offers.map((name) => `OPEN-CLIENT ${refOf(name)}`)].join('\n')
    store.add({ conversationId, senderId: uid, body: asked, createdAt: createdAt - MINUTE_MS })
    const { seq } = store.add({ conversationId, senderId: ASSISTANT_UID, body, createdAt })
    for (const member of store.membersOf(conversationId)) {
      store.changeMember(member, { seenSeq: isUnread ? seq - 1 : seq, deliveredSeq: seq })
    }
  }
}
