/*
 * Fills the database with families, children, homes, links and care windows. Accounts and children
 * come first, because the later steps look people up by phone and then by child. Instants are
 * counted from the clock, so finished windows lie in the past and open ones ahead whenever the
 * seed runs. The seed of the chat has to run before this one, since the last step joins a window
 * to a conversation that must already be there.
 */
import { storeFile } from '../../attachments/store-file.ts'
import { bornBefore } from '../../care/seed/children.ts'
import type { Ground } from '../../ground/ground.ts'
import { createPersons } from '../../journey/persons.ts'
import { createPhotos } from '../../journey/photos.ts'
import { DRAWINGS, storeDrawing } from '../../journey/seed/drawings.ts'
import { MARYAM, NEIGHBOURS, SARA } from '../../testing/people.ts'
import { createFamilies } from '../families.ts'
import { hostPlaceOf } from '../files.ts'
import { createHosts } from '../hosts.ts'
import { createWindowLife } from '../life.ts'
import { createScenes, type WindowScene } from '../scenes.ts'
import { type CareWindow, createLumethStore, HOUR_MS } from '../store.ts'
import { FAMILIES, MARYAMS_HOME, SARAS_HOME } from './families.ts'

const DAY_MS = 24 * HOUR_MS
/**
 * A fixed offset of 12,600,000 ms, added to find the local day and taken off again to get back to
 * UTC.
 */
const TEHRAN_MS = 3.5 * HOUR_MS

const { SHIRIN, LEILA, NARGES, BABAK, MINA, FARIBA } = NEIGHBOURS

/** The families around Maryam, and what she has arranged with them as a mother and as a host. */
export function seedNeighbours(ground: Ground): void {
  const { db, clock, accounts } = ground
  const store = createLumethStore(ground)
  const scenes = createScenes(ground)
  const hosts = createHosts(ground)
  const life = createWindowLife(ground)
  const families = createFamilies(ground)
  // An unknown phone gives an empty string and no error, so an account has to exist before its
  // phone is used here.
  const uidOf = (phone: string) => accounts.byPhone(phone)?.uid ?? ''
  // Goes through the store, so it counts back from the clock of peer care, which can run ahead of
  // the ground's.
  const daysAgo = (days: number) => store.instant(-days * DAY_MS)

  for (const { phone, name, child, years, listing, ...scene } of FAMILIES) {
    // Takes the first two words: a third would be dropped, and a missing one becomes an empty
    // string.
    const [firstName = '', lastName = ''] = name.split(' ')
    // The parent is made 29 years older than the child: a child of 6 gets a parent of 35.
    const about = { firstName, lastName, country: 'IR', dateOfBirth: bornBefore(clock, years + 29) }
    const { uid } = accounts.create({ phone, personas: ['family'], ...about })
    const dateOfBirth = bornBefore(clock, years)
    // Needs the uid from the line before, as the parent is the child's only guardian at creation.
    const { id } = createPersons(ground).create({ ...child, lastName, dateOfBirth }, [uid])
    scenes.family(uid, scene)
    if (listing) scenes.listing(uid, listing)
    if (phone === SHIRIN) createPhotos(ground).add(id, storeDrawing(ground, uid, id, 2))
  }
  scenes.family(uidOf(MARYAM), { neighbourhood: 'yousefabad' })
  scenes.listing(uidOf(MARYAM), MARYAMS_HOME)
  scenes.listing(uidOf(SARA), SARAS_HOME)

  const shirin = uidOf(SHIRIN)
  // Leaves out the first drawing and stores the others as files of the host, in the order in which
  // the listing will show their ids.
  const photoRefs = DRAWINGS.slice(1).map((bytes) => {
    const file = { bytes, kind: 'image', mime: 'image/png', name: 'home.png' }
    const id = storeFile(ground, shirin, hostPlaceOf(shirin), file)
    // The file is stored first because the update needs its id.
    db.run('UPDATE attachments SET isPublic = 1 WHERE id = ?', id)
    return id
  })
  // Comes after the loop above, since the listing can name the photos only once they have ids.
  scenes.listing(shirin, { home: { photoRefs } })

  for (const [phone, kind, state, reason] of [
    [SHIRIN, 'identity', 'verified', null],
    [SHIRIN, 'credential', 'verified', null],
    [NARGES, 'identity', 'verified', null],
    [MARYAM, 'identity', 'verified', null],
    [MARYAM, 'credential', 'rejected', 'تصویر مدرک خوانا نیست.'],
  ] as const) {
    // The decision needs the id that submitting returns. Fifty days ago is earlier than the oldest
    // window below, which lies 32 days back.
    hosts.decide(hosts.submit(uidOf(phone), kind, []).id, { state, reason, decidedAt: daysAgo(50) })
  }

  for (const [from, to, status, days] of [
    [MARYAM, SHIRIN, 'accepted', 45],
    [FARIBA, MARYAM, 'accepted', 38],
    [MARYAM, NARGES, 'requested', 3],
    [BABAK, MARYAM, 'requested', 1],
  ] as const) {
    // A link joins two children, not two accounts, so each phone leads to a uid and that uid to
    // its child.
    families.link(scenes.childIdOf(uidOf(from)), scenes.childIdOf(uidOf(to)), status, daysAgo(days))
  }

  /** At four in the afternoon. Only the window below has a care group in the chat's seed. */
  function arrange(seeker: string, host: string, inDays: number, scene: WindowScene): CareWindow {
    // Midnight in Tehran, as a UTC instant. At 22:00 UTC it is already 01:30 of the next day
    // there, so the shifted time is cut down to that day, and taking the offset off gives 20:30
    // UTC. Sixteen hours later it is 12:30 UTC, four in the afternoon in Tehran.
    const today = Math.floor((clock.now() + TEHRAN_MS) / DAY_MS) * DAY_MS - TEHRAN_MS
    const startsAt = new Date(today + inDays * DAY_MS + 16 * HOUR_MS).toISOString()
    return scenes.window(uidOf(seeker), uidOf(host), { ...scene, startsAt }, () => null)
  }

  function review(window: CareWindow, stars: number, text: string, replyText?: string): void {
    // Without a reply both fields are left out, so there is no time of a reply that was never
    // given.
    const reply = replyText ? { replyText, replyAt: window.endsAt } : {}
    life.rate(window, 'seeker', { stars, text, ...reply }, window.endsAt)
  }

  // `more` is spread last, so a caller can override the defaults, as the free window below does
  // with a handover that is only reported.
  const done = (priceToman: number, more?: Partial<WindowScene>): WindowScene => ({
    status: 'completed',
    handover: 'confirmed',
    priceToman,
    ...more,
  })

  review(
    arrange(MARYAM, SHIRIN, -20, done(360_000)),
    5,
    'نیکا آرام برگشت و تا شب از قطارهای کیارش می‌گفت.',
    'ممنونم. هر وقت خواستید، قدمش روی چشم.',
  )
  review(arrange(BABAK, SHIRIN, -12, done(240_000, { hours: 2 })), 4, 'خوش‌قول و صبور بودند.')
  review(arrange(MINA, NARGES, -9, done(400_000, { hours: 4 })), 5, 'داروها را سر ساعت دادند.')
  arrange(MARYAM, LEILA, -4, done(0, { hours: 2, handover: 'reported' }))
  arrange(MARYAM, SHIRIN, -15, { status: 'refunded', priceToman: 360_000 })
  arrange(MARYAM, NARGES, -10, { status: 'declined', priceToman: null })
  arrange(MARYAM, SHIRIN, 4, {
    status: 'awaiting_payment',
    priceToman: 360_000,
    note: 'عصرانه‌اش را خودم می‌آورم.',
  })
  arrange(MARYAM, NARGES, 9, { status: 'requested', priceToman: null, hours: 2 })

  review(arrange(FARIBA, MARYAM, -32, done(400_000, { hours: 4 })), 5, 'خیالم تمام مدت راحت بود.')
  review(arrange(BABAK, MARYAM, -18, done(300_000)), 4, 'خانه‌شان آرام است و رادین زود جا افتاد.')
  arrange(FARIBA, MARYAM, -3, done(250_000, { hours: 2.5 }))
  arrange(BABAK, MARYAM, 6, {
    status: 'requested',
    priceToman: 300_000,
    note: 'وقت دندان‌پزشکی دارم. رادین با ماشین‌هایش سرگرم می‌شود.',
  })

  const group = db.get<{ id: string; careWindow: string }>(
    'SELECT id, careWindow FROM conversations WHERE careWindow IS NOT NULL',
  )
  // Stops the seed here, because the window below must carry the id that the conversation already
  // names.
  if (!group) throw new Error('The seed of the chat has no care group')
  // Id and start are taken from the conversation, not made up here, so that the chat and the
  // window agree on both.
  const { windowId: id, startsAt } = JSON.parse(group.careWindow)
  const note = 'داروی ساعت ۵ را فراموش نکن.'
  const scene = { id, startsAt, note, hours: 4, priceToman: 0, status: 'confirmed' } as const
  scenes.window(uidOf(MARYAM), uidOf(SARA), scene, () => group.id)
}
