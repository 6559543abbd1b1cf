import type { Translated } from '../texts.ts'
import type en from './lock-sheet.en.ts'

export default {
  p8b: {
    alMasterSub: 'هنگام باز کردن کورل، رمز پرسیده شود',
    alBiometric: 'باز کردن با چهره یا اثر انگشت',
    alBiometricSub: 'با قفل خود دستگاهتان — رمز هم برای احتیاط می‌ماند',
    alAutoLabel: 'قفل شدن پس از ترک اپ',
    alImmediately: 'بلافاصله',
    al1min: 'پس از ۱ دقیقه',
    al5min: 'پس از ۵ دقیقه',
    alChangePin: 'تغییر رمز',
    alWhy:
      'ممکن است اطلاعات حساسی دربارهٔ مراقبت در این اپ باشد. اگر گوشی‌تان دست کس دیگری باشد، قفل از آن‌ها محافظت می‌کند. رمز فراموش‌شده با ورود دوباره با شمارهٔ موبایلتان برداشته می‌شود.',
    alPinCurrent: 'رمز فعلی‌تان را وارد کنید',
    alPin1: 'یک رمز ۴ رقمی انتخاب کنید',
    alPin2: 'یک‌بار دیگر واردش کنید',
    alMismatch: 'دو رمز یکی نبود — از نو شروع کنید.',
    alOnToast: 'قفل اپ روشن شد',
    alOffToast: 'قفل اپ خاموش شد',
    alCancel: 'انصراف',
  },
} satisfies Translated<typeof en>
