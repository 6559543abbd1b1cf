/*
 * Fills a fresh service with two support tickets of one account, using the same calls that real
 * tickets go through. The account must exist already, or seeding stops with an error. Times are
 * given as hours before the clock's present, so the tickets keep their age whenever the seed runs.
 */
import type { Ground } from '../../ground/ground.ts'
import { createTickets } from '../tickets.ts'

const HOUR_MS = 60 * 60 * 1000

/** Nika's mother has asked twice: one matter is over, the other waits for her. */
export function seedTickets(ground: Ground): void {
  const mother = ground.accounts.byPhone('+989121110001')
  if (!mother) throw new Error("The seed lacks Nika's mother")
  const tickets = createTickets(ground)
  const hoursAgo = (hours: number) => ground.clock.now() - hours * HOUR_MS
  const hers = { uid: mother.uid, locale: 'fa', careWindowId: null } as const

  const { id: over } = tickets.open(
    { ...hers, category: 'support', subject: 'ورود با گوشی تازه' },
    'گوشی‌ام را عوض کرده‌ام. گفت‌وگوهایم می‌مانند؟',
    hoursAgo(480),
  )
  tickets.write(over, 'staff', 'بله، با همان شماره وارد شوید. همه‌چیز سر جایش است.', hoursAgo(477))
  tickets.write(over, 'family', 'وارد شدم، ممنونم.', hoursAgo(460))
  // Closing has to come last: the family's message just before it sets the ticket back to open.
  tickets.setState(over, 'closed', hoursAgo(400))

  const { id: waiting } = tickets.open(
    { ...hers, category: 'family_app', subject: 'اعلان‌ها دیر می‌رسند' },
    'سلام. پیام‌های درمانگر نیکا گاهی یک ساعت دیرتر به من می‌رسد.\nگوشی‌ام اندروید است.',
    hoursAgo(50),
  )
  tickets.write(
    waiting,
    'staff',
    'سلام. لطفاً در تنظیمات گوشی، صرفه‌جویی باتری را برای کورل خاموش کنید. اگر درست نشد، همین‌جا بنویسید.',
    hoursAgo(46),
  )
}
