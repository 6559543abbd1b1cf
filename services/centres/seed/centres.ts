/*
 * Fills the store with a directory of centres and gives three families a past with some of them:
 * connections, invitations and requests, dated back from the clock. It writes through the store's
 * own methods, so the rows get the same defaults as those made later. The centres go in first, and
 * the accounts must exist already, since uidOf throws for a phone number that nobody has.
 */
import type { Ground } from '../../ground/ground.ts'
import { AMIR, ELHAM, MARYAM } from '../../testing/people.ts'
import { DAY_MS, iso } from '../calendar.ts'
import { type Centre, createCentreStore } from '../store.ts'

/** The records of the seeded children, by their centres. */
export const NIKA_AT = { baran: 'nika-baran', sepidar: 'nika-sepidar', narvan: 'nika-narvan' }

/** All are invented, and their addresses lie under a name that nobody can own. */
const KNOWN: (Partial<Centre> & { name: string })[] = [
  {
    id: 'baran',
    name: 'مرکز باران',
    profile: {
      address: 'تهران، خیابان شریعتی، کوچهٔ یاس، پلاک ۱۲',
      contactPhone: '+982100000012',
      contactEmail: 'salam@baran.example',
      about:
        'گفتاردرمانی، کاردرمانی و بازی گروهی برای کودکان دو تا دوازده سال.\nشنبه تا پنجشنبه، از ۹ تا ۱۹. ورودی مرکز پله ندارد.',
      website: 'https://baran.example',
      instagram: '@baran.example',
    },
  },
  {
    id: 'sepidar',
    name: 'مرکز سپیدار',
    profile: { address: 'کرج، بلوار طالقانی، پلاک ۸۴', contactPhone: '+982600000084' },
  },
  {
    id: 'narvan',
    name: 'کلینیک کودک نارون',
    profile: {
      address: 'تهران، یوسف‌آباد، خیابان سی‌ویکم، پلاک ۵',
      contactPhone: '+982100000005',
      about: 'فیزیوتراپی و آب‌درمانی کودکان. جلسهٔ اول برای آشنایی است.',
      website: 'https://narvan.example',
    },
  },
  { id: 'aftab', name: 'مرکز توان‌بخشی آفتاب', profile: { address: 'تهران، نارمک، میدان ۴۲' } },
  { id: 'parvaz', name: 'خانهٔ رشد پرواز' },
]

const KINDS = ['مرکز توان‌بخشی', 'کلینیک گفتاردرمانی', 'مرکز کاردرمانی', 'خانهٔ بازی', 'مرکز رشد']
const NAMES = 'ارغوان بهاران پونه ترنج جوانه رویش زیتون شکوفه صدف قاصدک مهتاب'.split(' ')
const CITIES = ['تهران', 'اصفهان', 'شیراز', 'تبریز', 'مشهد', 'رشت', 'یزد']

export function uidOf({ accounts }: Ground, phone: string): string {
  const account = accounts.byPhone(phone)
  if (!account) throw new Error(`Nobody has the number ${phone}`)
  return account.uid
}

export function seedCentres(ground: Ground): void {
  const store = createCentreStore(ground)
  const ago = (days: number) => iso(ground.clock.now() - days * DAY_MS)

  for (const centre of KNOWN) store.addCentre(centre)
  // Gives 11 × 5 = 55 names, all kinds of one name in a row.
  const names = NAMES.flatMap((name) => KINDS.map((kind) => `${kind} ${name}`))
  for (const [index, name] of names.entries()) {
    const address = `${CITIES[index % CITIES.length]}، خیابان ${NAMES[index % NAMES.length]}`
    // Each sixth centre, beginning with centre-6, has told the directory nothing, so the null
    // profile occurs in the data too.
    const profile = index % 6 === 5 ? null : { address }
    store.addCentre({ id: `centre-${index + 1}`, name, profile })
  }

  const maryam = uidOf(ground, MARYAM)
  // Puts a record of Maryam's child under a fixed id, so that other code can name it through
  // NIKA_AT. Each call writes the record, so it is called once for each centre.
  const nikaAt = (id: keyof typeof NIKA_AT) => store.admitChildOf(maryam, id, { id: NIKA_AT[id] })
  // A connection that lasted from 300 days ago until 4 days ago.
  store.end(store.connect(maryam, nikaAt('sepidar'), ago(300)).id, 'ended_by_family', ago(4))
  store.ask(maryam, 'parvaz', { status: 'declined', createdAt: ago(80), decidedAt: ago(77) })
  // Stored as accepted at once, without grant, which would stamp it with the present time. The
  // connection that goes with it is made separately below, dated like the decision; as this
  // request is not pending, connect does not mark it superseded.
  store.ask(maryam, 'baran', {
    status: 'accepted',
    message: 'سلام. دخترم نیکا از هفتهٔ پیش برای گفتاردرمانی پیش شما می‌آید.',
    createdAt: ago(64),
    decidedAt: ago(63),
  })
  store.connect(maryam, nikaAt('baran'), ago(63))

  const amir = uidOf(ground, AMIR)
  // Invited before narvan, because the routes list rows in reverse and so show narvan first. Made
  // 3 days ago, it has 11 of its 14 days left.
  store.invite(amir, store.admitChildOf(amir, 'aftab'), { createdAt: ago(3) })
  // The record is of Maryam's child, but the invitation goes to Amir.
  store.invite(amir, nikaAt('narvan'), {
    note: 'سلام آقای صبوری. با پذیرفتن این دعوت، جلسه‌ها و تمرین‌های نیکا را همین‌جا می‌بینید.',
    createdAt: ago(1),
  })

  // The centre has taken Arad in twice.
  const elham = uidOf(ground, ELHAM)
  // Each turn admits a new record, so two live connections to the same centre stand side by side,
  // the older first.
  for (const days of [120, 20]) store.connect(elham, store.admitChildOf(elham, 'aftab'), ago(days))
}
