import type { Translated } from '../texts.ts'
import type en from './support.en.ts'

export default {
  support: {
    title: 'پشتیبانی',
    back: 'بازگشت',
    newTicket: 'درخواست تازه',
    loading: 'در حال بارگذاری…',
    emptyTitle: 'هنوز درخواستی ندارید',
    emptyBody: 'هر وقت به کمک یک نفر نیاز داشتید، اینجا برایمان بنویسید — همین‌جا پاسخ می‌دهیم.',
    categoryLabel: 'دربارهٔ چیست؟',
    cat_support: 'عمومی',
    cat_family_app: 'اپ خانواده',
    cat_safety: 'ایمنی',
    cat_other: 'چیز دیگری',
    subjectLabel: 'موضوع',
    bodyLabel: 'چه اتفاقی افتاد؟',
    send: 'ارسال به پشتیبانی',
    sending: 'در حال ارسال…',
    createdToast: 'درخواست {{ref}} ثبت شد — همین‌جا پاسخ می‌دهیم.',
    createdEarlier:
      'درخواست {{ref}} با نوشتهٔ اولتان ثبت شد. آنچه بعد نوشته‌اید هنوز فرستاده نشده است.',
    createFailed: 'درخواست فرستاده نشد. دوباره تلاش کنید.',
    unavailable: 'پشتیبانی الان در دسترس نیست. لطفاً کمی بعد دوباره تلاش کنید.',
    reply: 'ارسال پاسخ',
    replyPlaceholder: 'پاسختان را بنویسید…',
    replyFailed: 'پاسخ فرستاده نشد. دوباره تلاش کنید.',
    closedNotice: 'این درخواست بسته شده است. اگر باز هم کمک می‌خواهید، درخواست تازه‌ای بفرستید.',
    unconfirmed:
      'معلوم نشد که رسیده است یا نه. نوشته‌تان هنوز اینجاست. پیش از ارسال دوباره، بررسی می‌کنیم.',
    unsentReply: 'آنچه می‌نوشتید به درخواست تازه منتقل می‌شود:',
    staffName: 'پشتیبانی کورل',
    youName: 'شما',
    state_open: 'باز',
    state_answered: 'پاسخ داده شد',
    state_resolved: 'حل شد',
    state_closed: 'بسته شد',
  },
} satisfies Translated<typeof en>
