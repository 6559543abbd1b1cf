/*
 * Fills the journey with two sample children by calling the same services that the routes use. A
 * movable clock dates the entries: `daysAgo` is set to a smaller number before each group, so the
 * history is written from oldest to newest. That order matters, because the newest schedule is
 * recognised by the order of insertion.
 */
import type { Ground } from '../../ground/ground.ts'
import { createItems } from '../items.ts'
import { createMedications } from '../medications.ts'
import { createPersons } from '../persons.ts'
import { createPhotos } from '../photos.ts'
import { DRAWINGS, storeDrawing } from './drawings.ts'

const DAY_MS = 24 * 60 * 60 * 1000
const timezone = 'Asia/Tehran'

/** What to watch out for and everyday life are left open, so that there is something to fill in. */
const CHOICES = {
  talks_understands: ['understands_short_instructions', 'needs_time_to_answer', 'points_to_ask'],
  bothers: ['loud_sounds', 'crowds', 'plan_change'],
  calms: ['quiet_place', 'firm_hug'],
  likes: ['water', 'puzzles', 'very_selective'],
  day_and_night: ['fixed_bedtime', 'wakes_at_night', 'naps'],
  does_alone: ['eats_alone', 'toilet_with_help', 'dresses_with_help'],
}

/** Nika, whose parents have kept her profile for months, and Arad, of whom nothing is written yet. */
export function seedChildren(today: Ground): void {
  let daysAgo = 0
  // Reads `daysAgo` at each call, so a new value moves the services that already exist.
  const now = () => today.clock.now() - daysAgo * DAY_MS
  // A copy with its own clock; the ground that was passed in keeps the real time. The services
  // below must be built on this copy, or their entries would carry today's date.
  const ground = { ...today, clock: { ...today.clock, now } }
  const persons = createPersons(ground)
  const items = createItems(ground)
  const medications = createMedications(ground)
  const photos = createPhotos(ground)

  const [maryam = '', amir = '', elham = ''] = [1, 2, 6].map(
    (digit) => ground.accounts.byPhone(`+98912111000${digit}`)?.uid,
  )
  // Counts from the real clock, not the shifted one. The girl is thus 6 today, although her record
  // is written as of 120 days ago.
  const bornBefore = (years: number) =>
    new Date(today.clock.now() - years * 365.25 * DAY_MS).toISOString().slice(0, 10)

  // Written while `daysAgo` is still 0, so this child is new today.
  persons.create(
    { firstName: 'آراد', lastName: 'نیک‌روش', dateOfBirth: bornBefore(9.6), sex: 'boy' },
    [elham],
  )

  daysAgo = 120
  const { id: nika } = persons.create(
    {
      firstName: 'نیکا',
      lastName: 'صبوری',
      dateOfBirth: bornBefore(6.3),
      sex: 'girl',
      talks: 'few_words',
      talksAt: new Date(now()).toISOString(),
    },
    [maryam, amir],
  )
  for (const [sectionKey, keys] of Object.entries(CHOICES)) {
    for (const choiceKey of keys) items.record(nika, maryam, { sectionKey, choiceKey })
  }
  // The first drawing added to the empty gallery becomes its main photo.
  for (const index of DRAWINGS.keys()) photos.add(nika, storeDrawing(ground, maryam, nika, index))
  // Kept in a variable because each rewording starts from the item that the previous step
  // returned.
  let vacuum = items.record(nika, maryam, {
    sectionKey: 'bothers',
    label: 'جاروبرقی',
    value: 'با صدای جاروبرقی گریه می‌کند و زیر میز می‌رود.',
  })

  daysAgo = 90
  const risperidone = medications.create(nika, {
    name: 'Risperidone',
    strength: '1 mg/ml',
    form: 'solution',
    note: 'با کمی آب‌میوه راحت‌تر می‌خورد.',
    schedule: { amountPerDose: '۰٫۲۵ میلی‌لیتر', frequency: 'once', times: ['17:00'], timezone },
  })

  daysAgo = 55
  vacuum = items.reword(vacuum, amir, { value: 'با صدای جاروبرقی گوش‌هایش را می‌گیرد.' })
  items.record(nika, amir, {
    sectionKey: 'calms',
    label: 'پتوی آبی',
    value: 'پتوی آبی‌اش را که دورش بپیچیم، چند دقیقه بعد آرام می‌شود.',
  })

  daysAgo = 30
  // Replaces the single 17:00 dose after 60 days, which leaves one superseded version to show. The
  // row from `create` can be used again, since a new schedule does not change it.
  medications.setSchedule(risperidone, {
    amountPerDose: '۰٫۲۵ میلی‌لیتر',
    frequency: 'twice',
    times: ['08:00', '17:00'],
    timezone,
  })
  // Comes after the new schedule on purpose: called before it, the reminder would stay with the
  // 17:00 version and show the newer times as pending.
  medications.remindByCurrentSchedule(risperidone)

  daysAgo = 12
  // Its reminder stays off, as `create` does not switch one on.
  medications.create(nika, {
    name: 'Melatonin',
    strength: '3 mg',
    form: 'tablet',
    schedule: { amountPerDose: 'نصف قرص', frequency: 'once', times: ['20:30'], timezone },
  })
  items.reword(vacuum, maryam, {
    value: 'اگر از قبل بگوییم و درِ اتاقش بسته باشد، با صدای جاروبرقی کنار می‌آید.',
  })

  items.suggest(nika, {
    sectionKey: 'calms',
    label: 'تاب‌بازی',
    value: 'بعد از ده دقیقه تاب‌بازی آرام‌تر است.',
  })
  items.suggest(nika, {
    sectionKey: 'likes',
    label: 'حباب',
    value: 'حباب‌بازی را دوست دارد و خودش آن را می‌خواهد.',
  })
}
