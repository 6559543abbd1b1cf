import { afterEach, beforeEach, expect, test } from 'vitest'
import { createHttpClient } from '#core/http/http-client.ts'
import { createPresses } from '#core/writes/testing/press.ts'
import { createLabPage } from '#realtime/sockets/testing/lab-page.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { MARYAM, SARA } from '../../../services/testing/people.ts'
import { createSupportTicketsApi, type SupportTicketsApi } from './support-tickets.ts'
import { createTicketWrites } from './ticket-writes.ts'

const TICKET = { category: 'safety', subject: 'Late', body: 'Nobody came', locale: 'en' } as const
const WRITE = { method: 'POST', path: /support/ }
const READ = { method: 'GET', path: /support/ }

let lab: Lab
let api: SupportTicketsApi
let tickets: ReturnType<typeof createTicketWrites>
let press: ReturnType<typeof createPresses>

beforeEach(() => {
  const clock = createFakeClock()
  lab = createLab({ clock })
  const { tab, signIn } = createLabPage(lab, clock)
  signIn(SARA)
  api = createSupportTicketsApi(createHttpClient(lab.fetch, tab, clock), lab.config.apiBaseUrl)
  tickets = createTicketWrites(api)
  press = createPresses(clock)
})

afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

const written = () => lab.driver.ticketsOf(SARA).flatMap(({ texts }) => texts)

/** Both say again what stands there already: that must not pass for the new one. */
async function repeat(kind: string) {
  const { ticketId } = await api.create(TICKET)
  const shown = await api.get(ticketId)
  return () =>
    kind === 'ticket' ? press(tickets.create(TICKET)) : press(tickets.reply(shown, TICKET.body))
}

const TROUBLES = [
  ['a lost answer', [{ ...WRITE, lose: 'answer' }], []],
  ['a lost request', [{ ...WRITE, lose: 'request' }], ['unsure']],
  ['a refusal', [{ ...WRITE, answer: { status: 429 } }], ['refused']],
  [
    "a proxy's error",
    [
      { ...WRITE, answer: { status: 504 } },
      { ...READ, lose: 'request' },
    ],
    ['unsure'],
  ],
  [
    'a lost answer that cannot be looked for',
    [
      { ...WRITE, lose: 'answer' },
      { ...READ, lose: 'request', times: 3 },
    ],
    ['unsure', 'unsure'],
  ],
] as const

for (const kind of ['ticket', 'reply']) {
  test.each(TROUBLES)(`a ${kind} arrives once after %s`, async (_, faults, failures) => {
    const again = await repeat(kind)
    // What stands before a ticket is read first, and is not meant here.
    if (kind === 'ticket') lab.driver.fault({ ...READ, twice: false })
    for (const fault of faults) lab.driver.fault(fault)
    for (const failure of failures) expect(await again()).toBe(failure)
    expect(await again()).toBe('saved')
    expect(written()).toHaveLength(2)
  })
}

test('a closed ticket takes nothing more; a resolved one opens again', async () => {
  const context = { kind: 'care_window', ref: 'w1' } as const
  const { ticketId } = await api.create({ ...TICKET, context })
  const shown = await api.get(ticketId)
  lab.driver.closeTicket(ticketId, 'resolved')
  await press(tickets.reply(shown, 'Not quite'))
  expect(lab.driver.ticketsOf(SARA)).toMatchObject([{ state: 'open', careWindowId: 'w1' }])

  lab.driver.closeTicket(ticketId)
  expect(await press(tickets.reply(shown, 'Wait'))).toBe('refused')
})

test('nobody reads the ticket of another', async () => {
  const [hers] = lab.driver.ticketsOf(MARYAM)
  await expect(api.get(String(hers?.id))).rejects.toMatchObject({ response: { status: 404 } })
})
