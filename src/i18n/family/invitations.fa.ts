import type { Translated } from '../texts.ts'
import type en from './invitations.en.ts'

export default {
  unconfirmed: 'معلوم نشد که انجام شده است یا نه. اینترنتتان را بررسی و دوباره تلاش کنید.',
  invitations: {
    accepted: 'حالا در اعضای خانوادهٔ {{name}} هستید.',
    declined: 'رد شد.',
    failed: 'انجام نشد. دوباره تلاش کنید.',
  },
} satisfies Translated<typeof en>
