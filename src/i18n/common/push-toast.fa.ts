/*
 * Gives the Persian title and body for the same notices, grouped under the same keys as the
 * English ones. Each notice is a pair, and the single open label stands outside the pairs because
 * it belongs to no one notice. Nothing is filled in at run time, so the sentences have to make
 * sense without a name or a date.
 */
import type { Translated } from '../texts.ts'
import type en from './push-toast.en.ts'

/**
 * Both practitioner results carry the same title here too, and the body alone says whether the
 * number was confirmed. Keep that in mind when shortening a body: without it the two notices could
 * not be told apart.
 */
export default {
  pushToast: {
    open: 'باز کردن',
    securitySignin: {
      title: 'ورود تازه به حساب شما',
      body: 'اگر شما نبودید، حسابتان را در تنظیمات بررسی کنید.',
    },
    securityContact: {
      title: 'شمارهٔ تلفن شما تغییر کرد',
      body: 'اگر شما آن را تغییر ندادید، حسابتان را در تنظیمات بررسی کنید.',
    },
    deletionRequested: {
      title: 'درخواست حذف حساب ثبت شد',
      body: 'حساب شما پس از دورهٔ انتظار حذف می‌شود. تا آن زمان می‌توانید آن را نگه دارید.',
    },
    deletionReminder: {
      title: 'حساب شما به‌زودی حذف می‌شود',
      body: 'اگر می‌خواهید آن را نگه دارید، هنوز می‌توانید حذف را لغو کنید.',
    },
    deletionCancelled: {
      title: 'حذف حساب لغو شد',
      body: 'حساب شما می‌ماند. کار دیگری لازم نیست.',
    },
    practitionerVerified: {
      title: 'بررسی اطلاعات کاربر',
      body: 'شمارهٔ شما تأیید شد. حالا می‌توانید به خانواده‌ها وصل شوید.',
    },
    practitionerRejected: {
      title: 'بررسی اطلاعات کاربر',
      body: 'شمارهٔ شما تأیید نشد. دلیل را ببینید و شماره را اصلاح کنید.',
    },
    clinicSchedule: {
      title: 'برنامهٔ فردا',
      body: 'برنامهٔ فردای شما در کلینیک آماده است.',
    },
    clinicSessionReminder: {
      title: 'جلسهٔ کلینیک نزدیک است',
      body: 'به‌زودی یک جلسه در کلینیک دارید.',
    },
    clinicSessionChanged: {
      title: 'جلسهٔ کلینیک تغییر کرد',
      body: 'یکی از جلسه‌های کلینیک شما تغییر کرده است.',
    },
    clinicReport: {
      title: 'گزارش آماده است',
      body: 'گزارشی از کلینیک برای خواندن آماده است.',
    },
    assistantReply: {
      title: 'کورل پاسخ داد',
      body: 'پاسخ تازه‌ای در گفت‌وگوی شما هست.',
    },
    assistantCheckin: {
      title: 'پیامی از کورل',
      body: 'پیام روزانهٔ شما رسیده است.',
    },
    skillsStep: {
      title: 'پله تأیید شد',
      body: 'یکی از پله‌های مسیر رشد تأیید شد.',
    },
  },
} satisfies Translated<typeof en>
