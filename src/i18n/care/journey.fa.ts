import type { Translated } from '../texts.ts'
import type en from './journey.en.ts'

export default {
  family: {
    title: 'درمانگرها',
    entryCaption: 'چه کسانی با فرزندتان کار می‌کنند',
  },
} satisfies Translated<typeof en>
