/*
 * Persian bar that names the current event through {{title}}.
 */
import type { Translated } from '../texts.ts'
import type en from './live-bar.en.ts'

export default {
  liveBar: {
    inEvent: 'در «{{title}}» هستید',
    return: 'بازگشت',
  },
} satisfies Translated<typeof en>
