/*
 * Persian results of answering a family invitation, including one that is no longer open.
 */
import type { Translated } from '../texts.ts'
import type en from './invitations.en.ts'

/**
 * The closed text leaves membership undecided and sends the reader to {{name}}.
 */
export default {
  invitations: {
    accepted: 'حالا در اعضای خانوادهٔ {{name}} هستید.',
    declined: 'رد شد.',
    closed: 'این دعوت دیگر باز نیست. از {{name}} بپرسید که عضو شده‌اید یا نه.',
    failed: 'انجام نشد. دوباره تلاش کنید.',
  },
} satisfies Translated<typeof en>
