/*
 * Holds the Persian counterpart of the general texts and takes the fa halves of the configuration
 * error and gate texts. Those two imports are real values and load with this module, while the
 * English catalogue and Translated are imported as types and vanish at run time. The object is
 * then measured against the English shape when the program is type-checked.
 */
import { configErrorTexts } from '../config-error.ts'
import { gateTexts } from '../gate.ts'
import type { Translated } from '../texts.ts'
import type en from './common.en.ts'

/**
 * With satisfies the object is checked but keeps its own inferred type, which an annotation would
 * replace. As in English, configError stays nested and the gate texts land at the top level, so
 * webviewOld.title is found under the same path in both languages. A new group in gateTexts
 * therefore needs a name that no group here uses.
 */
export default {
  build: {
    newVersion: 'نسخهٔ جدید کورل آماده است.',
    update: 'به‌روزرسانی',
    updateWaits: 'کاری ناتمام مانده است؛ کورل در اجرای بعدی به‌روز می‌شود.',
  },
  brand: {
    name: 'کورل',
    tagline: 'فضایی آرام و مشترک برای روزهای خانوادهٔ شما.',
  },
  actions: {
    cancel: 'انصراف',
    save: 'ذخیره',
    send: 'ارسال',
    close: 'بستن',
    retry: 'تلاش دوباره',
    back: 'بازگشت',
    continue: 'ادامه',
    confirm: 'تأیید',
    discard: 'کنار گذاشتن',
    open: 'باز کردن',
    accept: 'پذیرفتن',
    notNow: 'الان نه',
    delete: 'حذف',
    copy: 'کپی',
    search: 'جست‌وجو',
    clearSearch: 'پاک کردن جست‌وجو',
    logOut: 'خروج از حساب',
  },
  states: {
    loading: 'در حال بارگذاری…',
    today: 'امروز',
    yesterday: 'دیروز',
    error: 'مشکلی پیش آمد',
    offline: 'آفلاین هستید',
    unknownPerson: 'یک نفر',
    unsaved: 'هنوز ذخیره نشده است',
    searchFailed: 'جست‌وجو الان انجام نشد. کمی بعد دوباره تلاش کنید.',
  },
  loadFailed: {
    title: 'نتوانستیم این را بارگذاری کنیم',
    body: 'چیزی در راه درست پیش نرفت. چیزی از دست نرفته — کمی بعد دوباره تلاش کنید.',
    retry: 'تلاش دوباره',
  },
  errorPage: {
    title: 'مشکلی پیش آمد',
    body: 'برنامه به خطای غیرمنتظره‌ای برخورد. چیزی از آنچه ذخیره کرده‌اید از دست نرفته است.',
    detailsLabel: 'چه اتفاقی افتاد',
    reload: 'بارگذاری دوباره',
    home: 'رفتن به گفت‌وگوها',
    unexpected: 'خطای پیش‌بینی‌نشده',
    stackTrace: 'ردیابی خطا (توسعه)',
    support: 'اگر باز هم تکرار شد، جزئیات بالا را برای ما بفرستید تا بررسی کنیم.',
  },
  toast: {
    regionAria: 'اعلان‌ها',
  },
  configError: configErrorTexts.fa,
  ...gateTexts.fa,
  shell: {
    callOngoing: 'تماس در جریان است',
    sessionOngoing: 'جلسهٔ آنلاین در جریان است',
    ongoingBody: 'برای بازگشت به کورل لمس کنید',
    appUpdate:
      'نسخهٔ تازه‌تری از اپ کورل منتشر شده است. برای دریافت آخرین تغییرات، اپ را به‌روزرسانی کنید.',
    appUpdateAction: 'دریافت نسخهٔ جدید',
  },
} satisfies Translated<typeof en>
