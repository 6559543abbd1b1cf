/*
 * Persian bar for returning to an event; {{title}} sits inside guillemets.
 */
import type en from './rooms-live-bar.en.ts'
import type { Translated } from './texts.ts'

export default {
  liveBar: {
    inEvent: 'در «{{title}}» هستید',
    return: 'بازگشت',
  },
} satisfies Translated<typeof en>
