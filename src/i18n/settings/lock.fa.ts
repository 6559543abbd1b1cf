import type { Translated } from '../texts.ts'
import type en from './lock.en.ts'

export default {
  p8b: {
    lockScreenLabel: 'کورل قفل است',
    lockTitle: 'برای باز کردن کورل، رمزتان را وارد کنید',
    lockPinAria: 'وارد کردن رمز',
    lockWrong: 'این رمز درست نیست — دوباره تلاش کنید.',
    lockBio: 'باز کردن با چهره یا اثر انگشت',
    keyDelete: 'حذف',
    keypadLabel: 'صفحهٔ شماره‌ها — با صفحه‌کلید هم می‌شود',
  },
} satisfies Translated<typeof en>
