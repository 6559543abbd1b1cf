import type { Translated } from '../texts.ts'
import type en from './bar.en.ts'

export default {
  bar: {
    video: 'تماس تصویری',
    voice: 'تماس صوتی',
    groupVideo: 'تماس تصویری گروهی',
    groupVoice: 'تماس صوتی گروهی',
    return: 'برای بازگشت بزنید',
  },
} satisfies Translated<typeof en>
