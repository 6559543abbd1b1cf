import type en from './calls-bar.en.ts'
import type { Translated } from './texts.ts'

export default {
  bar: {
    video: 'تماس تصویری',
    voice: 'تماس صوتی',
    groupVideo: 'تماس تصویری گروهی',
    groupVoice: 'تماس صوتی گروهی',
    return: 'برای بازگشت بزنید',
  },
} satisfies Translated<typeof en>
