/*
 * Persian texts for an unexpected error and for an account that is already gone, small enough to
 * stand apart from the other settings texts.
 */
import type { Translated } from '../texts.ts'
import type en from './first.en.ts'

/**
 * gonePersona adds the request to sign in again, which goneAccount leaves out.
 */
export default {
  errors: {
    title: 'مشکلی پیش آمد',
    description: 'به مشکلی غیرمنتظره برخوردیم. نگران نباشید — اطلاعاتتان محفوظ است.',
    detailsTitle: 'جزئیات مشکل',
    unknown: 'مشکل ناشناخته',
    stackTrace: 'ردیابی خطا (توسعه)',
    tryAgain: 'تلاش دوباره',
    reload: 'بارگذاری دوبارهٔ صفحه',
    goHome: 'رفتن به خانهٔ کورل',
    persist: 'اگر ادامه داشت، لطفاً با پشتیبانی تماس بگیرید و جزئیات بالا را بفرستید.',
  },
  deletion: {
    goneAccount: 'این حساب حذف شده است.',
    gonePersona: 'این حساب حذف شد. برای ادامه دوباره وارد شوید.',
  },
  p8b: {
    delCancelToast: 'حذف لغو شد — خوش برگشتید',
  },
} satisfies Translated<typeof en>
