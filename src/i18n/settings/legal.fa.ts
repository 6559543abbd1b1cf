import type { Translated } from '../texts.ts'
import type en from './legal.en.ts'

export default {
  v1: {
    termsTitle: 'قوانین استفاده',
    privacyTitle: 'حریم خصوصی',
    legalBackAria: 'بازگشت به تنظیمات',
    legalBackToLoginAria: 'بازگشت به ورود',
    legalPendingChip: 'متن نهایی به‌زودی',
    legalPendingNote:
      'متن نهایی این صفحه به‌زودی اینجاست. تا آن زمان اگر سؤالی دربارهٔ آن دارید، لطفاً با پشتیبانی کورل تماس بگیرید.',
  },
} satisfies Translated<typeof en>
