import type { NewAccount } from '../../ground/accounts.ts'
import type { Ground } from '../../ground/ground.ts'
import { beginPractice, reviewLicence } from '../practice.ts'

type Person = NewAccount & {
  /** Who this is, for whoever chooses a number to sign in with. */
  about: string
  licenseNumber?: string
}

const family = ['family'] as const
const inIran = { country: 'IR' }

/** All names are invented. The first five are relatives. */
export const PEOPLE: readonly Person[] = [
  {
    phone: '+989121110001',
    firstName: 'مریم',
    lastName: 'کاویانی',
    dateOfBirth: '1989-05-14',
    personas: family,
    about: 'mother of Nika (6)',
    ...inIran,
  },
  {
    phone: '+989121110002',
    firstName: 'امیر',
    lastName: 'صبوری',
    dateOfBirth: '1986-11-02',
    personas: family,
    about: 'father of Nika',
    ...inIran,
  },
  {
    phone: '+989121110003',
    firstName: 'پروین',
    lastName: 'کاویانی',
    dateOfBirth: '1961-08-23',
    personas: family,
    about: "Nika's grandmother",
    ...inIran,
  },
  {
    phone: '+989121110004',
    firstName: 'سارا',
    lastName: 'کاویانی',
    dateOfBirth: '1993-02-09',
    personas: family,
    about: "Nika's aunt; has entered no child yet",
    ...inIran,
  },
  {
    phone: '+989121110005',
    firstName: 'حمید',
    lastName: 'صبوری',
    dateOfBirth: '1958-06-30',
    personas: family,
    about: "Nika's grandfather",
    ...inIran,
  },
  {
    phone: '+989121110006',
    firstName: 'الهام',
    lastName: 'نیک‌روش',
    dateOfBirth: '1984-09-17',
    personas: ['family', 'practitioner'],
    profession: 'occupational_therapist',
    licenseNumber: '20417',
    about: 'mother of Arad (9) and occupational therapist: both personas',
    ...inIran,
  },
  {
    phone: '+989121110007',
    firstName: 'رضا',
    lastName: 'فروتن',
    dateOfBirth: '1979-12-25',
    personas: ['practitioner'],
    profession: 'speech_therapist',
    about: 'speech therapist; has sent no licence number yet',
    ...inIran,
  },
  { phone: '+989121110008', personas: family, about: 'new account, not named yet' },
]

export function seedPeople(ground: Ground): void {
  for (const { about, licenseNumber, ...person } of PEOPLE) {
    const { uid, profession } = ground.accounts.create(person)
    if (!licenseNumber) continue
    beginPractice(ground, uid, profession ?? undefined, licenseNumber)
    reviewLicence(ground, uid, 'verified')
  }
}
