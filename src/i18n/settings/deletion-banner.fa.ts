/*
 * Persian banner for a pending account deletion, with the results of cancelling it.
 */
import type { Translated } from '../texts.ts'
import type en from './deletion-banner.en.ts'

/**
 * cancel_unconfirmed claims neither success nor failure: it asks the reader to cancel again if the
 * notice stays.
 */
export default {
  deletion: {
    bannerBody: 'حساب شما در {{date}} حذف می‌شود.',
    cancel: 'لغو حذف',
    cancelToast: 'حذف لغو شد — خوش برگشتید',
    err: {
      cancel_too_late: 'مهلت لغو گذشته و این حساب حذف شده است.',
      cancel_unconfirmed:
        'هنوز معلوم نیست حذف لغو شده یا نه. اینترنتتان را بررسی کنید و اگر هشدار حذف ماند، دوباره لغو کنید.',
      failed: 'انجام نشد. کمی بعد دوباره تلاش کنید.',
    },
  },
} satisfies Translated<typeof en>
