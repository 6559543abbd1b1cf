/*
 * Persian texts for a room member's profile, including the role labels.
 */
import type { Translated } from '../texts.ts'
import type en from './member.en.ts'

/**
 * The company role shows the brand name, not a job, and noCallNote points to the private chat for
 * calls.
 */
export default {
  memberProfile: {
    a11y: 'پروفایل عضو اتاق',
    message: 'پیام',
    you: 'این شما هستید',
    noCallNote:
      'در اتاق‌ها تماس شخصی نیست. اگر گفت‌وگو ادامه پیدا کرد، می‌توانید از گفت‌وگوی خصوصی تماس بگیرید.',
    role: {
      company: 'کورل',
      host: 'میزبان',
      cohost: 'هم‌میزبان',
      moderator: 'ناظر',
    },
  },
} satisfies Translated<typeof en>
