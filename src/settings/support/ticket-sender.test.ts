import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createHttpClient } from '#core/http/http-client.ts'
import { createLabPage } from '#realtime/sockets/testing/lab-page.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { MARYAM, SARA } from '../../../services/testing/people.ts'
import { createSupportTicketsApi, type SupportTicketsApi } from './support-tickets.ts'
import { createTicketSender } from './ticket-sender.ts'

const TICKET = { category: 'safety', subject: 'Late', body: 'Nobody came', locale: 'en' } as const
const WRITE = { method: 'POST', path: /support/ }
const READ = { method: 'GET', path: /support/ }

let lab: Lab
let api: SupportTicketsApi
let signIn: (phone: string) => unknown
let sender: ReturnType<typeof createTicketSender>

beforeEach(() => {
  const clock = createFakeClock()
  lab = createLab({ clock })
  const page = createLabPage(lab, clock)
  const { tab } = page
  signIn = page.signIn
  signIn(SARA)
  api = createSupportTicketsApi(createHttpClient(lab.fetch, tab, clock), lab.config.apiBaseUrl)
  sender = createTicketSender(api)
})

afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

const written = () => lab.driver.ticketsOf(SARA).flatMap(({ texts }) => texts)
const SENT = { sent: expect.objectContaining({ ticketId: expect.any(String) }) }

/** Both say again what stands there already: that must not pass for the new one. */
async function repeat(kind: string) {
  const { ticketId } = await api.create(TICKET)
  const [known, shown] = [await api.list(), await api.get(ticketId)]
  return () => (kind === 'ticket' ? sender.create(TICKET, known) : sender.reply(shown, TICKET.body))
}

const TROUBLES = [
  ['a lost answer', [{ ...WRITE, lose: 'answer' }], []],
  ['a lost request', [{ ...WRITE, lose: 'request' }], ['failed']],
  [
    'a refusal',
    [
      { ...WRITE, answer: { status: 429 } },
      { ...READ, lose: 'request' },
    ],
    ['failed'],
  ],
  [
    "a proxy's error",
    [
      { ...WRITE, answer: { status: 504 } },
      { ...READ, lose: 'request' },
    ],
    ['unknown'],
  ],
  [
    'a lost answer that cannot be looked for',
    [
      { ...WRITE, lose: 'answer' },
      { ...READ, lose: 'request', times: 2 },
    ],
    ['unknown', 'unknown'],
  ],
] as const

for (const kind of ['ticket', 'reply']) {
  test.each(TROUBLES)(`a ${kind} arrives once after %s`, async (_, faults, failures) => {
    const send = await repeat(kind)
    for (const fault of faults) lab.driver.fault(fault)
    for (const failure of failures) expect(await send()).toEqual({ failure })
    expect(await send()).toEqual(SENT)
    expect(written()).toHaveLength(2)
  })
}

test('what arrives only after it was looked for is not sent again', async () => {
  lab.driver.fault({ ...WRITE, lose: 'request' })
  expect(await sender.create(TICKET)).toEqual({ failure: 'failed' })
  await api.create(TICKET)
  expect(await sender.create(TICKET)).toEqual(SENT)
  expect(written()).toHaveLength(1)
})

test('what waited for its search at a sign-out is not sent as the next person', async () => {
  const hers = lab.driver.ticketsOf(MARYAM)
  lab.driver.fault({ ...WRITE, lose: 'request' })
  await sender.create(TICKET)
  const sending = sender.create(TICKET)
  sender.forget()
  signIn(MARYAM)
  await sending
  expect(lab.driver.ticketsOf(MARYAM)).toEqual(hers)
})

test("a write that fails after a sign-out is not looked for among the next person's", async () => {
  lab.driver.fault({ ...WRITE, lose: 'request' })
  const list = vi.spyOn(api, 'list')
  const { create } = api
  vi.spyOn(api, 'create').mockImplementation((ticket) => create(ticket).finally(sender.forget))
  await sender.create(TICKET)
  expect(list).not.toHaveBeenCalled()
})

test('the same words are sent again once the staff have answered', async () => {
  const { ticketId } = await api.create(TICKET)
  const shown = await api.get(ticketId)
  lab.driver.fault({ ...WRITE, lose: 'answer' })
  lab.driver.fault({ ...READ, lose: 'request' })
  await sender.reply(shown, 'Yes')
  lab.driver.answerTicket(ticketId, 'Today too?')
  await sender.reply(await api.get(ticketId), 'Yes')
  expect(written().slice(1)).toEqual(['Yes', 'Today too?', 'Yes'])
})

test('tells a closed ticket from a service that is down; a resolved one opens again', async () => {
  const context = { kind: 'care_window', ref: 'w1' } as const
  const { ticketId } = await api.create({ ...TICKET, context })
  const shown = await api.get(ticketId)
  lab.driver.closeTicket(ticketId, 'resolved')
  await sender.reply(shown, 'Not quite')
  expect(lab.driver.ticketsOf(SARA)).toMatchObject([{ state: 'open', careWindowId: 'w1' }])

  lab.driver.closeTicket(ticketId)
  expect(await sender.reply(shown, 'Wait')).toEqual({ failure: 'closed' })
  lab.driver.setSupportReachable(false)
  expect(await sender.create(TICKET)).toEqual({ failure: 'unavailable' })
})

test('nobody reads the ticket of another', async () => {
  const [hers] = lab.driver.ticketsOf(MARYAM)
  await expect(api.get(String(hers?.id))).rejects.toMatchObject({ response: { status: 404 } })
})
