/*
 * Persian wording for a write whose outcome is still unknown.
 */
import type { Translated } from '../texts.ts'
import type en from './write.en.ts'

/**
 * This text also asks the reader to check the connection and try again.
 */
export default {
  write: {
    unsure: 'هنوز معلوم نیست انجام شده است یا نه. اینترنتتان را بررسی و دوباره تلاش کنید.',
  },
} satisfies Translated<typeof en>
