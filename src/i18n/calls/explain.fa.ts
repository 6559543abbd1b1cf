import type { Translated } from '../texts.ts'
import type en from './explain.en.ts'

export default {
  explain: {
    titleMic: 'استفاده از میکروفون',
    titleCamera: 'استفاده از دوربین و میکروفون',
    bodyMic:
      'برای برقراری تماس، مرورگر اجازهٔ استفاده از میکروفون را می‌خواهد. این فقط یک‌بار است — وقتی پرسید «Allow» را بزنید.',
    bodyCamera:
      'برای برقراری تماس تصویری، مرورگر اجازهٔ استفاده از دوربین و میکروفون را می‌خواهد. این فقط یک‌بار است — وقتی پرسید «Allow» را بزنید.',
    privacy: 'فقط کسی که آن سوی تماس است شما را می‌شنود و می‌بیند — چیزی ضبط نمی‌شود.',
    continue: 'ادامه',
    cancel: 'الان نه',
  },
} satisfies Translated<typeof en>
