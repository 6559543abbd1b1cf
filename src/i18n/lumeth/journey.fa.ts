/*
 * Persian texts for the journey's area switch, the care history and the time fields.
 */
import type { Translated } from '../texts.ts'
import type en from './journey.en.ts'

/**
 * The history caption names day, hours and carer in that order.
 */
export default {
  area: {
    label: 'بخش‌های «فرزندم»',
    profile: 'صفحهٔ فرزندم',
    lumeth: 'لومث',
    loading: 'در حال بررسی لومث…',
    error: 'لومث بارگذاری نشد.',
  },
  history: {
    title: 'تاریخچهٔ مراقبت',
    rowCaption: 'چه روزی، چه ساعتی، پیش چه کسی',
  },
  time: {
    hour: 'ساعت',
    minute: 'دقیقه',
  },
} satisfies Translated<typeof en>
