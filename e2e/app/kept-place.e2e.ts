import type { Lab } from '../../services/lab.ts'
import { PARENTS, ROOMS } from '../../services/rooms/seed/ids.ts'
import { AMIR, ELHAM, MARYAM, NEIGHBOURS, SARA } from '../../services/testing/people.ts'
import { expect, inLanguage, signedIn, test } from '../shared/fixtures.ts'

interface Case {
  what: string
  phone?: string
  address: string | ((lab: Lab) => string)
  /** The last one of these buttons goes by its press. */
  presses: (string | RegExp)[]
  /** What stands in its place, or around it. */
  heir: string | RegExp
}

const CONSOLE = `/rooms/${ROOMS.parents}/manage`

const CASES: Case[] = [
  {
    what: 'handing over a child',
    phone: ELHAM,
    address: ({ driver }) =>
      `/chat/${driver.peerCare.addWindow(ELHAM, NEIGHBOURS.SHIRIN, { status: 'in_progress' }).conversationRef}`,
    presses: ['I handed my child over'],
    heir: /Quorel opened this care group/,
  },
  {
    what: 'unpinning',
    address: CONSOLE,
    presses: [/^Pinned messages/, 'Unpin'],
    heir: /^Pinned by.*Unpin$/,
  },
  {
    what: 'deciding a report',
    address: CONSOLE,
    presses: [/^Moderation queue/, /کامران.*Spam/, 'Dismiss'],
    heir: /الهام.*New/,
  },
  {
    what: 'lifting a ban',
    address({ driver }) {
      driver.rooms.staff(MARYAM, ROOMS.parents).ban(PARENTS.babak, 'spam')
      return CONSOLE
    },
    presses: [/^Banned/, 'Unban', 'Unban'],
    heir: 'No banned members',
  },
  {
    what: 'stopping a medicine',
    address: '/journey?section=medication',
    presses: ['Open Melatonin 3 mg', 'Stop', 'Stop'],
    heir: /^This is kept in the record/,
  },
  {
    what: 'cancelling a care code',
    address({ driver }) {
      for (const _ of [1, 2]) driver.care.familyCode(MARYAM)
      return '/journey?view=therapists'
    },
    presses: ['Cancel code'],
    heir: /^A code you made/,
  },
  {
    what: 'turning Lumeth off',
    address: '/journey?area=lumeth',
    presses: ['Turn Lumeth off', 'Turn off'],
    heir: /^Families like yours, nearby/,
  },
  {
    what: 'leaving a ticket',
    address: '/support',
    presses: [/^#1042/, 'Back'],
    // The list takes the place of the whole page, and has the same heading.
    heir: 'Support',
  },
  {
    what: 'discarding a voice note',
    phone: AMIR,
    address: ({ driver }) => `/chat/${driver.direct(AMIR, SARA)}`,
    presses: ['Record voice', 'Stop recording', 'Discard'],
    // The field, with its buttons.
    heir: '',
  },
]

test('a keyboard goes on where the pressed button has gone', async ({ page, lab }) => {
  test.slow()
  await inLanguage(page, 'en')
  for (const { what, phone = MARYAM, address, presses, heir } of CASES) {
    await test.step(what, async () => {
      await signedIn(page, lab, phone)
      await page.goto(typeof address === 'string' ? address : address(lab))
      for (const name of presses) {
        // A recording that has just begun holds nothing yet.
        if (name === 'Stop recording')
          await page
            .getByRole('timer')
            .getByText(/^00:01/)
            .waitFor()
        // Only then has the ticket come, and with it the focus, which a key must not meet on its way.
        if (name === 'Back') await page.locator('main h2:focus').waitFor()
        await page.getByRole('button', { name }).last().press('Enter')
      }
      await expect(page.locator('main :focus'), what).toHaveText(heir)
    })
  }
})
