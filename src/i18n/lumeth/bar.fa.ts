/*
 * Persian texts for recording that a child was handed over and has arrived.
 */
import type { Translated } from '../texts.ts'
import type en from './bar.en.ts'

/**
 * The family's side uses delivered and barSeeker; the host's side uses arrived and barHost.
 */
export default {
  handover: {
    delivered: 'فرزندم را تحویل دادم',
    arrived: 'بله، رسید',
    barSeeker: 'وقتی کودک را تحویل دادید، اینجا ثبت کنید.',
    barHost: 'خانواده تحویل را ثبت کرد. رسیدن کودک را تأیید کنید.',
    failed: 'ثبت نشد. دوباره بزنید.',
  },
} satisfies Translated<typeof en>
