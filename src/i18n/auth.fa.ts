import type en from './auth.en.ts'
import type { Translated } from './texts.ts'

export default {
  notFound: {
    title: 'این صفحه پیدا نشد',
    body: 'صفحه‌ای که دنبالش هستید وجود ندارد یا جابه‌جا شده است.',
    backHome: 'بازگشت به خانهٔ کورل',
  },
  persona: {
    switchNotYet: 'رفتن به بخش دیگر هنوز آماده نیست.',
    switchFailed: 'رفتن به بخش دیگر انجام نشد. لطفاً دوباره تلاش کنید.',
  },
} satisfies Translated<typeof en>
