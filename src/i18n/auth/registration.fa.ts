import type { Translated } from '../texts.ts'
import type en from './registration.en.ts'

export default {
  setup2: {
    sub: 'فقط چند چیز ساده — بعداً می‌توانید همه را تغییر بدهید.',
    addPhoto: 'افزودن عکس',
    optional: '(اختیاری)',
    changePhoto: 'تغییر',
    removePhoto: 'حذف',
    uploading: 'در حال ارسال…',
    photoNote: 'با عکس، خانواده‌تان شما را راحت‌تر می‌شناسد — ولی انتخاب با خودتان است.',
    firstPh: 'سارا',
    lastPh: 'احمدی',
    reqFirst: 'لطفاً نامتان را وارد کنید.',
    reqLast: 'لطفاً نام خانوادگی‌تان را وارد کنید.',
    reqCountry: 'لطفاً کشور محل زندگی‌تان را انتخاب کنید.',
    serverMsg: 'مشکلی از سمت ما پیش آمد. لطفاً دوباره تلاش کنید.',
    editNote: 'نام و عکستان را بعداً می‌توانید در تنظیمات تغییر بدهید.',
    ctaLoading: 'در حال ساختن حساب…',
    birthDate: 'تاریخ تولد',
    reqBirth: 'لطفاً تاریخ تولدتان را انتخاب کنید.',
    birthFuture: 'تاریخ تولد نمی‌تواند در آینده باشد.',
  },
  ageMinimum: {
    body: 'برای استفاده از کورل باید دست‌کم {{n}} سال داشته باشید. افراد زیر سن قانونی نمی‌توانند حساب بسازند.',
    bodyNoNumber: 'افراد زیر سن قانونی نمی‌توانند در کورل حساب بسازند.',
  },
} satisfies Translated<typeof en>
