import type { Translated } from '../texts.ts'
import type en from './menu.en.ts'

export default {
  v1: {
    rowConnections: 'مراکز توان‌بخشی',
  },
  support: {
    row: 'تماس با پشتیبانی',
  },
} satisfies Translated<typeof en>
