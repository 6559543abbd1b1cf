import type { Ground } from '../../ground/ground.ts'
import { seedProgress } from '../../plan/seed/tasks.ts'
import { createSkillsAccess } from '../../skills/access.ts'
import { ELHAM, MARYAM } from '../../testing/people.ts'
import { createCareConnections, type Offer } from '../connections.ts'
import { bornBefore } from './children.ts'

const DAY_MS = 24 * 60 * 60 * 1000
const LABEL = 'کاردرمانگر'

const MOVING = ['motor', 'fine_motor']
const SENSES = ['sensory_regulation', 'eating_mealtime']
const EVERYDAY = ['fine_motor', 'eating_mealtime', 'dressing_hygiene']

type Client = [
  name: string,
  sex: 'boy' | 'girl',
  years: number,
  sinceDays: number,
  level: Offer['level'],
  branches?: string[],
]

/** All names are invented. They have no guardians, so that no search for people finds more. */
const CLIENTS: readonly Client[] = [
  ['کیان رستگار', 'boy', 4.2, 150, 'confirm'],
  ['آوا مهرپور', 'girl', 3.4, 120, 'confirm', MOVING],
  ['سام دادگر', 'boy', 7.8, 96, 'log'],
  ['رها نیک‌نام', 'girl', 5.1, 75, 'confirm', SENSES],
  ['پارسا آذرنوش', 'boy', 9.3, 61, 'read'],
  ['هستی فرهمند', 'girl', 6.7, 44, 'log', EVERYDAY],
  ['امیرعلی روشن', 'boy', 2.6, 30, 'confirm'],
  ['یاسمن کامیاب', 'girl', 11.5, 21, 'read', MOVING],
  ['بردیا شایگان', 'boy', 5.9, 12, 'confirm', EVERYDAY],
  ['ترانه بهرامی', 'girl', 1.8, 5, 'log'],
  ['ماهان پاکزاد', 'boy', 3.9, 1, 'confirm'],
]

const FORMER: Client = ['دلارام سروش', 'girl', 8.2, 210, 'confirm']

/** Elham's practice: Nika, eleven more children, and one whose family has ended it. */
export function seedClients(ground: Ground): void {
  const { clock, accounts } = ground
  const access = createSkillsAccess(ground)
  const connections = createCareConnections(ground)
  const [elham = '', maryam = ''] = [ELHAM, MARYAM].map((phone) => accounts.byPhone(phone)?.uid)
  const daysAgo = (days: number) => clock.now() - days * DAY_MS

  function connect(childRef: string, days: number, level: Offer['level'], branches: string[] = []) {
    const childDisplayName = access.profileOf(childRef).child.firstName
    const offer = { childRef, childDisplayName, level, branches, label: LABEL }
    return connections.begin(elham, offer, { startedAt: daysAgo(days) })
  }

  function add([name, sex, years, ...terms]: Client) {
    const [firstName = '', lastName = ''] = name.split(' ')
    const child = { firstName, lastName, sex, dateOfBirth: bornBefore(clock, years) }
    return connect(access.addChild(child).childRef, ...terms)
  }

  const [nika = ''] = access.childRefsOf({ uid: maryam, apc: 'family' })
  connect(nika, 100, 'confirm')
  for (const [index, client] of CLIENTS.entries()) {
    seedProgress(ground, add(client).childRef, elham, index + 1)
  }
  connections.end(add(FORMER), 'revoked_by_family', daysAgo(18))
}
