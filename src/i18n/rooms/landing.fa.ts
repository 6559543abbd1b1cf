/*
 * Persian landing texts for shared links, one group for rooms and one for events, with matching
 * keys for kicker, title, body, sign-in button and hint.
 */
import type { Translated } from '../texts.ts'
import type en from './landing.en.ts'

/**
 * The sign-in hint is written out in both groups, so a change to the sign-in steps has to be made
 * twice. Only events add a free label and an opening message.
 */
export default {
  share: {
    landingKicker: 'دعوت به اتاق',
    landingGenericTitle: 'به اتاقی در کورل دعوت شده‌اید',
    landingGenericBody:
      'جایی آرام برای خانواده‌ها. وارد شوید تا این اتاق را ببینید و به گفت‌وگو بپیوندید.',
    landingSignIn: 'ورود به کورل',
    landingHint: 'برای ورود، شمارهٔ موبایل و یک کد یک‌بارمصرف کافی است — همین.',
  },
  eventShare: {
    landingKicker: 'دعوت به رویداد',
    landingGenericTitle: 'به رویدادی در کورل دعوت شده‌اید',
    landingGenericBody:
      'رویدادی آنلاین و آرام برای خانواده‌ها. وارد شوید تا جزئیات را ببینید و ثبت‌نام کنید.',
    landingSignIn: 'ورود برای ثبت‌نام',
    landingHint: 'برای ورود، شمارهٔ موبایل و یک کد یک‌بارمصرف کافی است — همین.',
    landingFree: 'رایگان',
    resolving: 'در حال باز کردن رویداد…',
  },
} satisfies Translated<typeof en>
