/*
 * Persian texts of the care sheet: its two views, its failures, its empty state and the notice
 * about sections still to fill in.
 */
import type { Translated } from '../texts.ts'
import type en from './factsheet.en.ts'

/**
 * The preview note is conditional in Persian: if the sheet were sent, the other family would see
 * exactly this. That agrees with noSharingYet, which says nothing leaves the family. For one empty
 * section the title has no placeholder; for 3, partialTitle_other puts 3 in place of {{n}}.
 */
export default {
  factsheet: {
    title: 'برگهٔ مراقبت',
    generated: 'از آنچه تأیید کرده‌اید ساخته شده است. کورل چیزی در آن ننوشته است.',
    modeLabel: 'کدام برگه',
    mode: {
      current: 'الان',
      preview: 'آنچه خانوادهٔ دیگر می‌بیند',
    },
    error: 'برگهٔ مراقبت ساخته نشد.',
    notRenewed: 'برگهٔ مراقبت به‌روز نشد. ممکن است داروها تغییر کرده باشد.',
    asOf: 'به تاریخ {{date}}',
    emptyNote: 'هنوز چیزی برای این برگه نیست. با هر چیزی که ثبت کنید، پر می‌شود.',
    previewNote: 'اگر این برگه فرستاده می‌شد، خانوادهٔ دیگر دقیقاً همین را می‌دید.',
    noSharingYet:
      'فرستادن این برگه برای دیگران هنوز فعال نیست — این فقط پیش‌نمایش است و چیزی از خانواده‌تان بیرون نمی‌رود.',
    notAdded: 'اضافه نشده',
    addInProfile: 'افزودن در صفحهٔ فرزندم',
    partialTag: 'در حال تکمیل',
    partialTitle_one: 'یک بخش مهم خالی است',
    partialTitle_other: '{{n}} بخش مهم خالی است',
    partialBody:
      'برگهٔ مراقبت با همین اطلاعات هم به کار می‌آید. مراقب بیش از همه به این بخش‌ها نیاز دارد.',
  },
} satisfies Translated<typeof en>
