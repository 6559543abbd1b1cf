import type { Translated } from '../texts.ts'
import type en from './signed-out.en.ts'

export default {
  signedOut: { unasked: 'ورودتان به پایان رسیده است. لطفاً دوباره وارد شوید.' },
  phoneRemoval: {
    unconfirmed:
      'شاید این گوشی هنوز اعلان‌های حساب قبلی را نشان بدهد. برای توقف آن‌ها، وقتی اینترنت وصل است یک‌بار وارد شوید و از حساب خارج شوید.',
  },
} satisfies Translated<typeof en>
