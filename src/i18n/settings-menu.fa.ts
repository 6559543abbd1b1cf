/*
 * Two Persian row labels, for rehabilitation centres and for contacting support.
 */
import type en from './settings-menu.en.ts'
import type { Translated } from './texts.ts'

export default {
  v1: {
    rowConnections: 'مراکز توان‌بخشی',
  },
  support: {
    row: 'تماس با پشتیبانی',
  },
} satisfies Translated<typeof en>
