export interface Answer {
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
    asked: /کجا بروم|where should i go/i,
    steps: ['thinking', 'writing'],
    fa: 'هم صفحهٔ کودک کمک می‌کند و هم پشتیبانی.\nOPEN-PAGE child\nOPEN-PAGE support',
    en: 'Both the page of your child and support can help.\nOPEN-PAGE child\nOPEN-PAGE support',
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

export const answerToFamily = (question: string): Answer =>
  SCRIPT.find(({ asked }) => asked.test(question)) ?? OTHERWISE
