import type { Translated } from '../texts.ts'
import type en from './phone-removal.en.ts'

export default {
  phoneRemoval: {
    unconfirmed:
      'شاید این گوشی هنوز اعلان‌های حساب قبلی را نشان بدهد. برای توقف آن‌ها، وقتی اینترنت وصل است یک‌بار وارد شوید و از حساب خارج شوید.',
  },
} satisfies Translated<typeof en>
