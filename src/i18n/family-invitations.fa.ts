/*
 * Persian replies to answering a family invitation; only the accepted text needs {{name}} filled
 * in.
 */
import type en from './family-invitations.en.ts'
import type { Translated } from './texts.ts'

export default {
  invitations: {
    accepted: 'حالا در اعضای خانوادهٔ {{name}} هستید.',
    declined: 'رد شد.',
    failed: 'انجام نشد. دوباره تلاش کنید.',
  },
} satisfies Translated<typeof en>
