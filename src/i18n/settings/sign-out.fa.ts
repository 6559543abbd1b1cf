import type { Translated } from '../texts.ts'
import type en from './sign-out.en.ts'

export default {
  v1: {
    rowSignout: 'خروج از حساب',
    soTitle: 'از کورل خارج می‌شوید؟',
    soPoint1: 'هر وقت خواستید، با شمارهٔ موبایلتان دوباره وارد شوید.',
    soPoint2: 'گفت‌وگوها، اتاق‌ها و برنامه‌تان با حسابتان می‌ماند.',
    soPoint2Practitioner: 'مراجعان، تمرین‌ها و گفت‌وگوهایتان با حسابتان می‌مانند.',
    soUnsent: 'آنچه نوشته‌اید و هنوز فرستاده یا ذخیره نشده، پاک می‌شود.',
    soFoot: 'پس از خروج به صفحهٔ ورود برمی‌گردید.',
    soConfirm: 'خروج از حساب',
    soCancel: 'ماندن در حساب',
    soToast: 'از حسابتان خارج شدید',
    soFailed:
      'در این دستگاه از حسابتان خارج شدید. به کورل وصل نشدیم تا در دستگاه‌های دیگر هم خارج شوید.',
  },
} satisfies Translated<typeof en>
