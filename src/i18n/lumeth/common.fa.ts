/*
 * Persian texts shared by the peer care screens: distance, age and price on the cards, what a host
 * can handle, ratings, and the state of a request. Codes such as under_3km and 10_13 serve as
 * keys, so translating touches the values and leaves the keys alone.
 */
import type { Translated } from '../texts.ts'
import type en from './common.en.ts'

/**
 * The age keys need quotes because a name like 3_5 is not a valid bare property name. Fixed
 * numbers are written in Persian digits, but {{n}}, {{avg}} and {{count}} appear in whatever
 * digits the caller passes. The _one and _other forms read the same because a Persian noun stays
 * singular after a number. The unsureRequest text promises that no second request goes out during
 * the check and that it takes two minutes at most once online, so it depends on how requests are
 * sent.
 */
export default {
  list: {
    myPage: 'دیدن صفحهٔ من',
    loading: 'در حال بارگذاری…',
  },
  card: {
    band: {
      same_neighbourhood: 'همین محله',
      under_3km: 'کمتر از ۳ کیلومتر',
      under_8km: 'کمتر از ۸ کیلومتر',
      same_city: 'همین شهر',
    },
    age: {
      '3_5': '۳ تا ۵ سال',
      '6_9': '۶ تا ۹ سال',
      '10_13': '۱۰ تا ۱۳ سال',
      '14_17': '۱۴ تا ۱۷ سال',
      '18_plus': '۱۸ سال و بیشتر',
    },
    sex: {
      boy: 'پسر',
      girl: 'دختر',
    },
    host: 'میزبان',
    free: 'رایگان',
    hourly: 'ساعتی {{amount}}',
    negotiable: 'هزینهٔ توافقی',
    negotiableShort: 'توافقی',
    rating: '{{avg}} ({{count}})',
    noRating: 'هنوز امتیازی ندارد',
    unverified: 'تأییدنشده',
    verifiedIdentity: 'هویت تأیید شد',
    verifiedCredential: 'مدرک تأیید شد',
    viewHost: 'صفحهٔ میزبان',
    actionFailed: 'انجام نشد. دوباره تلاش کنید.',
    someFamily: 'یک خانواده',
  },
  shared: {
    back: 'بازگشت',
  },
  host: {
    when: {
      title: 'چه وقت',
    },
    handle: {
      non_verbal: 'کودکی که هنوز با کلمه حرف نمی‌زند',
      toileting: 'کمک در دستشویی رفتن',
      meltdowns: 'به‌هم‌ریختگی شدید',
      medication_times: 'دادن دارو سر ساعت',
      very_active: 'کودک خیلی پرتحرک',
      seizures: 'صرع یا تشنج',
    },
    invalidPrice: 'مبلغ هر ساعت را وارد کنید.',
    hostedCount_one: '{{n}} بار میزبانی',
    hostedCount_other: '{{n}} بار میزبانی',
    hostedNew: 'میزبان تازه',
  },
  hostPage: {
    error: 'صفحهٔ این میزبان بارگذاری نشد.',
    stars: '{{n}} از ۵',
  },
  care: {
    back: 'بازگشت',
    unsureRequest:
      'هنوز معلوم نیست درخواستتان رسیده است یا نه. باز هم بررسی می‌کنیم و در این مدت درخواست دومی فرستاده نمی‌شود. وقتی اینترنت وصل باشد، بیشتر از دو دقیقه طول نمی‌کشد.',
    responsibility:
      'کورل میزبان‌ها را معرفی می‌کند؛ مسئولیت شناختن و انتخابشان با خود هر خانواده است.',
    priceFree: 'رایگان',
    sent: 'درخواست فرستاده شد. پاسخ میزبان را همین‌جا می‌بینید.',
    stars: 'ستاره‌ها',
    starN_one: '{{n}} ستاره',
    starN_other: '{{n}} ستاره',
    hoursN: '{{n}} ساعت',
    hostFallback: 'میزبان',
    familyFallback: 'یک خانواده',
    childFallback: 'کودک',
  },
} satisfies Translated<typeof en>
