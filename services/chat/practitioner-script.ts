/*
 * Picks a prepared answer to a practitioner's question, in Persian and English. The choice goes
 * from ended access to a list of clients, then to the first matching SCRIPT entry, then to the
 * child of the thread, and last to a general hint. Nothing is stored or sent here.
 */
import { createCareConnections, isActive } from '../care/connections.ts'
import type { Ground } from '../ground/ground.ts'
import type { Answer } from './family-script.ts'
import type { Thread } from './store.ts'

/** One more than a client shows chips for. */
const CLIENTS_NAMED = 4

/** The same in every thread. */
const SCRIPT: readonly (Answer & { asked: RegExp })[] = [
  {
    asked: /^(بله|yes)$/i,
    steps: ['working'],
    fa: 'انجام شد؛ با تایید شما، پیش از جلسهٔ بعد یادتان می‌آورم.\nACT-{code}',
    en: 'You confirmed it, and it has been carried out: I will remind you before the next session.\nACT-{code}',
  },
  {
    asked: /^(نه|no)$/i,
    steps: ['working'],
    fa: 'لغو شد. چیزی تغییر نکرد.',
    en: 'Cancelled. Nothing has changed.',
  },
  {
    asked: /یادآور|یادم|remind/i,
    steps: ['thinking', 'reading_reminders'],
    fa: 'پیش از جلسهٔ بعد یادآوری کنم که تمرین‌ها را مرور کنید؟ برای تایید «بله» را بفرستید.\nACT-{code}',
    en: 'Shall I remind you to go through the tasks before the next session? Send “Yes” to confirm.\nACT-{code}',
  },
  {
    asked: /پشتیبانی|support/i,
    steps: ['thinking', 'writing'],
    fa: 'از بخش «بیشتر» می‌توانید به پشتیبانی پیام بدهید.\nOPEN-PAGE support',
    en: 'You can write to support from “More”.\nOPEN-PAGE support',
  },
  {
    asked: /گزارش|report/i,
    steps: [],
    fa: 'گزارش را سه بخش کنید: آنچه کودک حالا انجام می‌دهد، آنچه تمرین می‌کند، و قدم بعد.',
    en: 'Give the report three parts: what the child does now, what is being practised, and the next step.',
    breaksOff: true,
  },
]

const ENDED: Answer = {
  steps: ['thinking'],
  fa: 'دسترسی شما به مسیر رشد این کودک تمام شده است و دیگر چیزی از آن نمی‌بینم.',
  en: 'Your access to this child’s growth path has ended, so I no longer see any of it.',
}

const GENERAL: Answer = {
  steps: ['thinking', 'writing'],
  fa: 'می‌توانید دربارهٔ مراجعان، یادآوری‌ها یا نوشتن گزارش از من بپرسید.',
  en: 'You can ask me about your clients, reminders, or writing a report.',
}

const aboutChild = (name: string): Answer => ({
  steps: ['thinking', 'reading_record', 'writing'],
  fa: `مسیر رشد ${name} را دیدم. پیشنهاد می‌کنم این هفته روی همان قدم فعلی بمانید و تمرین را کوتاه نگه دارید.`,
  en: `I have looked at the growth path of ${name}. I suggest staying on the current step this week, and keeping the practice short.`,
})

/** What the assistant says to a practitioner. It knows only of children who are clients now. */
export function answerToPractitioner(ground: Ground, thread: Thread, question: string): Answer {
  const clients = createCareConnections(ground).ofPractitioner(thread.uid).filter(isActive)
  const child = clients.find(({ childRef }) => childRef === thread.clientRef)
  // A thread about no child has clientRef null and goes on. One whose child is no longer an active
  // client stops here whatever is asked, even at a plain “yes”.
  if (thread.clientRef && !child) return ENDED

  const named = clients.filter((one) => one !== child).slice(0, CLIENTS_NAMED)
  // Stands before SCRIPT, so “remind me about my clients” gives the list and not the reminder. If
  // the thread's child is the only client, nobody is left to name and the question goes on to the
  // script.
  if (/مراجع|client/i.test(question) && named.length > 0) {
    const names = named.map(({ childDisplayName }) => childDisplayName)
    // Each marker brings its own line break, so the first one also stands on a line apart from the
    // sentence.
    const markers = named.map(({ childRef }) => `\nOPEN-CLIENT ${childRef}`).join('')
    return {
      steps: ['thinking', 'reading_record', 'writing'],
      fa: `تازه‌ترین مراجعان شما: ${names.join('، ')}.${markers}`,
      en: `Your newest clients: ${names.join(', ')}.${markers}`,
    }
  }
  // The first match wins, so the order of SCRIPT counts. The patterns for yes and no are anchored:
  // “yes” matches, while “yes please” does not and is tried against the later entries.
  const scripted = SCRIPT.find(({ asked }) => asked.test(question))
  return scripted ?? (child ? aboutChild(child.childDisplayName) : GENERAL)
}
