import type { Translated } from '../texts.ts'
import type en from './terms-sheet.en.ts'

export default {
  terms: {
    sheetTitle: 'قوانین کورل به‌روز شده است',
    sheetBody: 'برای ادامهٔ استفاده از کورل، نسخهٔ تازهٔ قوانین و حریم خصوصی را بخوانید و بپذیرید.',
    askTitle: 'پذیرش قوانین کورل',
    askBody: 'برای ادامه، قوانین و حریم خصوصی را بخوانید و بپذیرید.',
    sheetSaving: 'در حال ثبت…',
    sheetFailed: 'پذیرش ثبت نشد. اینترنتتان را بررسی و دوباره تلاش کنید.',
    refusedAgain:
      'پذیرش این نسخه ثبت نشد. لطفاً کمی بعد دوباره تلاش کنید یا با پشتیبانی تماس بگیرید.',
  },
} satisfies Translated<typeof en>
