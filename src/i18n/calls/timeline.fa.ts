import type { Translated } from '../texts.ts'
import type en from './timeline.en.ts'

export default {
  timeline: {
    voiceCall: 'تماس صوتی',
    videoCall: 'تماس تصویری',
    ringing: 'در حال زنگ خوردن…',
    inProgress: 'در جریان',
    noAnswer: 'بی‌پاسخ',
    missed: 'تماس بی‌پاسخ',
    declinedOwn: 'تماس رد شد',
    declined: 'رد شد',
    cancelledOwn: 'تماس لغو شد',
    ended: 'تماس پایان یافت',
    youStarted: 'شما تماس گرفتید',
    callerCalled: '{{name}} تماس گرفت',
    join: 'پیوستن به تماس',
    caller: 'تماس‌گیرنده',
  },
} satisfies Translated<typeof en>
