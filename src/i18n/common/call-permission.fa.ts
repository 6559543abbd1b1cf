/*
 * Persian wording of the notice shown before a first call, with separate bodies for audio and
 * video. The English import is type-only, so it leaves no import behind at run time.
 */
import type { Translated } from '../texts.ts'
import type en from './call-permission.en.ts'

/**
 * The word Allow stays in Latin letters inside both Persian sentences, as in the English text.
 */
export default {
  callPermission: {
    title: 'پیش از اولین تماس',
    bodyAudio:
      'برای برقراری تماس، مرورگر اجازهٔ استفاده از میکروفون را می‌خواهد. این فقط یک‌بار است — وقتی پرسید Allow را بزنید.',
    bodyVideo:
      'برای برقراری تماس، مرورگر اجازهٔ استفاده از میکروفون و دوربین را می‌خواهد. این فقط یک‌بار است — وقتی پرسید Allow را بزنید.',
    privacy: 'صدا و تصویر شما فقط به کسانی می‌رسد که در تماس هستند — کورل گوش نمی‌دهد.',
  },
} satisfies Translated<typeof en>
