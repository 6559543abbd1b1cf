/*
 * Plays a seeded, random group chat between several simulated people on a fake clock, breaks
 * connections and requests on the way, and then compares what each client shows with what the
 * service holds. The run has three phases: random steps, rounds in which the clients may recover,
 * and the check, which returns its findings as texts. People and faults draw from one source of
 * chance, so an extra draw anywhere shifts all later choices of the same seed. An empty result
 * means that no difference was found.
 */
import type { ChatMessage } from '#core/records/message.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { createReceiptsStore } from '../chat/receipts.ts'
import { normaliseMessage } from '../messages/message-records.ts'
import { type Chance, createChance } from './chance.ts'
import { type ChatPerson, createChatPerson } from './chat-person.ts'

const STEPS = 100
/**
 * Each round lasts 10 seconds on the fake clock, so the clients get 400 seconds to recover.
 */
const ROUNDS_TO_SETTLE = 40

const PHONES = ['+989121110001', '+989121110002', '+989121110003', '+989121110004']

const SENT_EVENTS = [
  'chat:append',
  'chat:edit',
  'chat:delete',
  'chat:toggle-reaction',
  'chat:subscribe',
]

/** Lets one thing go wrong on the way. */
function breakSomething(lab: Lab, chance: Chance, people: readonly ChatPerson[]): void {
  // The person, the event and the delay are drawn before the choice below, even if the chosen
  // fault uses none of them.
  const { driver } = lab
  const someone = chance.pick(people)
  const event = chance.pick(SENT_EVENTS) ?? ''
  const delay = chance.between(100, 20_000)
  const path = /\/messages$/
  chance.doOne([
    [6, () => driver.cutSockets(someone?.phone)],
    [2, () => driver.cutSockets(someone?.phone, 'ended')],
    [1, () => driver.cutSockets()],
    [1, () => driver.restart(chance.between(500, 8000))],
    [1, () => driver.expireAccessTokens()],
    [2, () => driver.fault({ event: 'connect', namespace: '/chat-v2', answer: 'not now' })],
    [4, () => driver.fault({ event, lose: 'answer' })],
    [4, () => driver.fault({ event, lose: 'request' })],
    [4, () => driver.fault({ event, cut: true })],
    [4, () => driver.fault({ event, cut: true, lose: 'request' })],
    [4, () => driver.fault({ event, delay })],
    [4, () => driver.fault({ path, answer: { status: 500 } })],
    [3, () => driver.fault({ path, lose: 'answer' })],
    [5, () => driver.fault({ path, delay })],
  ])
}

/** Sends many messages at one moment, often more than a page holds. */
function flood(lab: Lab, chat: string, count: number): void {
  // These go through the driver in the first person's name, not through that person's client. The
  // first phone takes part in each run, however many people are drawn.
  const writer = lab.driver.as(PHONES[0] ?? '')
  for (let index = 0; index < count; index++) writer.send(chat, `flood ${index}`)
}

/**
 * The numbers are weights and add up to 122, not 100: writing has 40 of them, about a third. Many
 * methods are handed over without their person, so they must work without `this`.
 */
function actSomehow(chance: Chance, person: ChatPerson): void {
  chance.doOne([
    [40, person.write],
    [5, person.writeForAMoment],
    [10, person.edit],
    [6, person.deleteForAll],
    [4, person.deleteForMe],
    [16, person.react],
    [6, () => person.look('away')],
    [10, () => person.look('here')],
    [3, person.closeChat],
    [6, person.openChat],
    [4, person.scrollBack],
    [6, person.scrollSomewhere],
    [4, person.retryFailed],
    [2, person.discardFailed],
  ])
}

/** What people compare when they hold their phones side by side. */
function look({ _id, text, deletedAt, reactions }: ChatMessage): string {
  // Sorted, because two clients may hold the same reactions in a different order, and that is no
  // difference.
  const shown = reactions.map(({ userId, reaction }) => `${userId} ${reaction}`).sort()
  return [_id, text, deletedAt ? 'deleted' : '', ...shown].join(' ')
}

/**
 * A client may not have loaded the oldest messages, so the comparison starts at the first one it
 * shows. With a, b, c, d as the truth, a list of b, c, d is right, while b, d gives "shows d
 * instead of c". An empty list has no first id and is reported at once.
 */
function findDifference(shown: ChatMessage[], truth: ChatMessage[]): string | undefined {
  const first = truth.findIndex(({ _id }) => _id === shown[0]?._id)
  if (first < 0) return 'shows nothing that exists'
  const right = truth.slice(first)
  // Goes to the end of the longer list, so that messages missing at the end and surplus ones are
  // both noticed.
  for (let index = 0; index < Math.max(shown.length, right.length); index++) {
    const [mine, theirs] = [shown[index], right[index]]
    if (!mine) return `lacks ${theirs && look(theirs)}`
    if (mine._id !== theirs?._id) return `shows ${look(mine)} instead of ${theirs && look(theirs)}`
    if (look(mine) !== look(theirs)) return `shows ${look(mine)} as ${look(theirs)}`
  }
  return undefined
}

async function findFaults(person: ChatPerson): Promise<string[]> {
  const { client, faults, written, discarded, hidden, seenMarks } = person
  // Who took a message away need not see the trace of its deletion.
  const isLeft = ({ _id, deletedAt }: ChatMessage) => !deletedAt || !hidden.has(_id)
  // The same filter goes over the truth and the client's list: whether the trace of such a
  // deletion is still shown makes no difference.
  const truth = (await person.truth()).map(normaliseMessage).filter(isLeft)
  const found = [...faults]
  const shown = client.messages(truth[0]?.batchId ?? '').filter(isLeft)

  const difference = findDifference(shown, truth)
  if (difference) found.push(difference)

  // After the settling rounds any entry left here is a fault, whatever its status.
  for (const { text, status } of person.entries()) found.push(`still ${status}: ${text}`)
  const sent = new Set(truth.map(({ _id }) => _id))
  // A written id must be in the truth or have been discarded or hidden. With 1, 2 and 3 written, 1
  // in the truth and 2 discarded, only 3 is lost.
  const lost = [...written].filter((id) => ![sent, discarded, hidden].some((ids) => ids.has(id)))
  if (lost.length > 0) found.push(`has lost ${lost.length} messages`)

  // A new store, filled from the service's present answer alone, gives the ticks that the client's
  // own store should have reached by then.
  const receipts = createReceiptsStore()
  const chat = truth[0]?.batchId ?? ''
  receipts.getState().hydrateReceipts(chat, await client.settings.getReceipts(chat), person.uid)
  const [ticks, rightTicks] = [client.receipts, receipts].map((store) =>
    store.getState().peerSeenUpToSeq.get(chat),
  )
  if (ticks !== rightTicks) found.push(`shows ticks up to ${ticks}, not ${rightTicks}`)

  for (const { upTo, oldest, held } of seenMarks) {
    // Both ends of the range count. With oldest 5 and upTo 8, a message numbered 7 is reported if
    // its id is neither held nor hidden. Each mark reports its first such message only.
    const unseen = truth.find(
      ({ _id, serverSeq = 0 }) =>
        serverSeq >= oldest && serverSeq <= upTo && !held.has(_id) && !hidden.has(_id),
    )
    if (unseen) found.push(`marked ${unseen.text} seen, which its list did not hold`)
  }
  return found
}

/** Lets several people use one group while everything goes wrong that can. Returns the faults at the end. */
export async function runChat(seed: number): Promise<string[]> {
  const chance = createChance(seed)
  // Apart, so that one request more or less does not change what everybody does.
  const delays = createChance(-seed)
  const clock = createFakeClock()
  const lab = createLab({ clock, seed, latency: () => delays.between(5, 400) })
  const chat = lab.driver.group('همراهان نیکا')
  const people = PHONES.slice(0, chance.between(2, PHONES.length)).map((phone) =>
    createChatPerson(lab, clock, chance, phone, chat),
  )
  try {
    for (const person of people) {
      await person.client.connect(person.phone)
      person.openChat()
    }
    for (let step = 0; step < STEPS; step++) {
      const person = chance.pick(people)
      if (person) actSomehow(chance, person)
      if (chance.between(1, 60) === 1) flood(lab, chat, chance.between(40, 200))
      if (chance.between(1, 4) === 1) breakSomething(lab, chance, people)
      // The wait can be shorter than a request's latency, so the next action or fault may meet
      // requests that are still under way.
      await clock.advance(chance.between(0, 3000))
    }
    for (let round = 0; round < ROUNDS_TO_SETTLE; round++) {
      for (const person of people) {
        // The random steps may have left the chat closed or out of view, and reading has to go on
        // before the lists can be compared.
        person.openChat()
        if (round === 0) person.look('here')
        person.seeAll()
        person.retryReading()
      }
      // Nothing was refused: what got no answer goes again by itself, with each new connection.
      if (round % 4 === 0) lab.driver.cutSockets()
      // The cuts fall in rounds 0, 4 and so on up to 36, so four waits, 40 seconds, follow the
      // last one before the check.
      await clock.advance(10_000)
    }
    const faults: string[] = [...lab.complaints]
    for (const person of people) {
      // The check makes requests that need the fake clock to move. It is therefore started first,
      // then time passes, and only then is it awaited: awaiting it at once could wait forever.
      const checked = findFaults(person)
      await clock.advance(120_000)
      faults.push(...(await checked).map((fault) => `${person.phone} ${fault}`))
    }
    return faults
  } finally {
    // Runs after a failure, too, and closes the chats while the lab is still there.
    for (const { closeChat } of people) closeChat()
    lab.close()
  }
}
