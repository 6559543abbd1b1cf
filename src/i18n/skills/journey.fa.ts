import type { Translated } from '../texts.ts'
import type en from './journey.en.ts'

export default {
  setup: {
    step: 'مرحلهٔ {{n}} از {{total}}',
    abilitiesCta: 'ذخیره و ادامه',
  },
  growth: {
    title: 'مسیر رشد',
    entryCaption: 'پلهٔ بعدی و آنچه یاد گرفته است',
    fromPath: 'از مسیر رشد',
    seePath: 'دیدن در مسیر',
  },
} satisfies Translated<typeof en>
