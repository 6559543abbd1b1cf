import { hasAcceptedAssistant } from '../familybot/service.ts'
import { text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Route, route } from '../ground/router.ts'
import { ASSISTANT_UID } from '../people/service.ts'
import type { Messages } from './messages.ts'
import { type ChatStore, directId, type Message, notFound } from './store.ts'
import type { ChatWire } from './wire.ts'

const STEP_MS = 900

interface Answer {
  /** What it is seen doing before it answers. */
  steps: readonly string[]
  fa: string
  en: string
  /** It never gets to the end by itself; asked again, it does. */
  breaksOff?: boolean
}

/** What an answer may hold: a line that offers a page, and the code of a step that waits for a yes. */
const SCRIPT: readonly (Answer & { asked: RegExp })[] = [
  {
    asked: /^(تایید|confirm|yes|بله)$/i,
    steps: ['working'],
    fa: 'انجام شد. هر شب ساعت ۲۰:۳۰ یادتان می‌آورم.',
    en: 'It has been carried out. I will remind you every evening at 20:30.',
  },
  {
    asked: /^(انصراف|cancel|no|نه)$/i,
    steps: ['working'],
    fa: 'لغو شد. چیزی تغییر نکرد.',
    en: 'Cancelled. Nothing has changed.',
  },
  {
    asked: /یادآور|یادم|remind/i,
    steps: ['thinking', 'reading_reminders'],
    fa: 'هر شب ساعت ۲۰:۳۰ تمرین را یادآوری کنم؟ برای شروع «تایید» را بفرستید.\nACT-{code}',
    en: 'Shall I remind you of the exercise every evening at 20:30? Send “Confirm” to begin.\nACT-{code}',
  },
  {
    asked: /درمانگر|therapist/i,
    steps: ['thinking', 'writing'],
    fa: 'کد درمانگر را وارد کنید؛ بعد از آن برنامه‌ها را با هم می‌بینید.\nOPEN-PAGE connect-therapist',
    en: 'Enter the code of your therapist; then you both see the same plans.\nOPEN-PAGE connect-therapist',
  },
  {
    asked: /امروز|تمرین|today|exercise/i,
    steps: ['thinking', 'reading_plan', 'writing'],
    fa: 'برای امروز یک تمرین کوتاه مانده است: پنج دقیقه حلقه‌چینی، با نام بردن رنگ‌ها.\nOPEN-PAGE today',
    en: 'One short exercise is left for today: five minutes of stacking rings while naming the colours.\nOPEN-PAGE today',
  },
  {
    asked: /قصه|story/i,
    steps: ['thinking', 'writing'],
    fa: 'یکی بود، یکی نبود. ماه آن شب زودتر از همه خوابید و ستاره‌ها آرام برایش لالایی خواندند.',
    en: 'Once upon a time the moon fell asleep before everybody else, and the stars hummed for it.',
    breaksOff: true,
  },
]

const OTHERWISE: Answer = {
  steps: ['thinking', 'writing'],
  fa: 'ممنون که گفتید. دربارهٔ تمرین امروز، یادآوری‌ها یا وصل شدن به درمانگر هم می‌توانید از من بپرسید.',
  en: 'Thank you for telling me. You can also ask me about today’s exercise, reminders, or connecting a therapist.',
}

/** Answers from a script whoever has accepted it and writes to it alone. */
export function createAssistant(
  ground: Ground,
  store: ChatStore,
  wire: ChatWire,
  messages: Messages,
): Route[] {
  const { random } = ground

  function act(conversationId: string, kind: string, state: 'start' | 'stop'): void {
    wire.toMembers(conversationId, 'chat:activity', { userId: ASSISTANT_UID, kind, state })
  }

  function answer({ conversationId, body: question }: Message, isAskedAgain = false): void {
    const found = SCRIPT.find(({ asked }) => asked.test(question.trim())) ?? OTHERWISE
    const said = /[آ-ی]/.test(question) ? found.fa : found.en
    for (const [index, kind] of found.steps.entries()) {
      ground.after(STEP_MS * index, () => act(conversationId, kind, 'start'))
    }
    ground.after(STEP_MS * found.steps.length, () => {
      act(conversationId, found.steps.at(-1) ?? '', 'stop')
      if (found.breaksOff && !isAskedAgain) return
      const body = said.replace('{code}', random.id(6).toUpperCase())
      messages.write({ conversationId, senderId: ASSISTANT_UID, body })
    })
  }

  messages.onMessage((message) => {
    const { conversationId, senderId } = message
    if (senderId === ASSISTANT_UID || !hasAcceptedAssistant(ground, senderId)) return
    if (conversationId === directId(senderId, ASSISTANT_UID)) answer(message)
  })

  return [
    route(
      'POST',
      '/chat-v2/bot/retry-turn',
      { bearer: true, body: { conversationId: text(), messageId: text() } },
      ({ caller, body }) => {
        store.open(body.conversationId, caller.uid)
        const message = store.message(body.messageId)
        if (message?.conversationId !== body.conversationId) throw notFound()
        answer(message, true)
      },
    ),
  ]
}
