/*
 * Moves care windows from status to status and keeps their payment and group chat in step.
 * Accepting leads to awaiting_payment when there is a price, and straight to confirmed when there
 * is none; confirming opens the group, and cancelling or completing closes it. No timer runs here:
 * catchUp takes the steps that time has made due, so code that reads windows should run it first,
 * as upToDate does for routes.
 */
import { createChatStore } from '../chat/store.ts'
import { createChatWire } from '../chat/wire.ts'
import type { Ground } from '../ground/ground.ts'
import type { Route } from '../ground/router.ts'
import { sendPush } from '../notifications/push.ts'
import { type CareWindow, createLumethStore, HOUR_MS, type Side, uidOfSide } from './store.ts'

const CONFIRMS_ITSELF_MS = 24 * HOUR_MS

/**
 * A window still in one of these when its start arrives is cancelled by dueStep.
 */
export const UNCONFIRMED: CareWindow['status'][] = ['requested', 'accepted', 'awaiting_payment']

/** In these the child and the host are spoken for. */
export const BOOKED: CareWindow['status'][] = [
  'accepted',
  'awaiting_payment',
  'confirmed',
  'in_progress',
]

type NewWindow = Pick<CareWindow, 'hostUid' | 'seekerUid' | 'personId' | 'startsAt' | 'endsAt'> &
  Pick<CareWindow, 'note' | 'priceToman'> & { id?: string; sections: readonly string[] }

type Said = { stars: number; text: string; replyText?: string; replyAt?: string }

export const screenOf = ({ id }: CareWindow) => `/journey?area=lumeth&view=window&window=${id}`

/** The steps of a care window, whoever takes them: one of its sides, the bank, or time. */
export function createWindowLife(ground: Ground) {
  const { db, clock } = ground
  const store = createLumethStore(ground)
  const chat = createChatStore(ground)
  const wire = createChatWire(ground, chat)

  const find = (id: string) => store.windowsWhere('id = ?', id)[0]

  const change = (window: CareWindow, changes: Partial<CareWindow>) =>
    store.change('careWindows', window, changes)

  function tell(window: CareWindow, side: Side, body: string): void {
    const data = { type: 'system', url: screenOf(window), apc: 'family' } as const
    sendPush(ground, uidOfSide(window, side), { title: 'لومث', body, tag: window.id, data })
  }

  const request = ({ sections, ...given }: NewWindow): CareWindow =>
    store.add('careWindows', {
      ...given,
      sections: JSON.stringify(sections),
      status: 'requested' as const,
      payment: null,
      declineReason: null,
      conversationRef: null,
      arrivalReportedAt: null,
      arrivalConfirmedAt: null,
      markedDoneBy: null,
      completedAt: null,
      completedBy: null,
    })

  // The group and its first message are stored before the members are told of it. The seeker owns
  // the group, and the window's id and times are stored with it as JSON.
  function openGroup({ id: windowId, startsAt, endsAt, seekerUid, hostUid, personId }: CareWindow) {
    const { id } = chat.create(
      {
        type: 'group',
        title: store.child(personId).firstName,
        ownerId: seekerUid,
        careWindow: JSON.stringify({ windowId, startsAt, endsAt }),
      },
      [seekerUid, hostUid],
    )
    const body = JSON.stringify({ event: 'care-group-created', actorId: seekerUid })
    chat.add({ conversationId: id, senderId: seekerUid, type: 'system', body })
    wire.toMembers(id, 'chat:conversation', {})
    return id
  }

  // A missing conversation gives undefined, which is not null, so it counts as not open.
  const hasOpenGroup = ({ conversationRef }: CareWindow) =>
    chat.find(conversationRef ?? '')?.closedAt === null

  // Gives the window back in either case, so it can end a chain of changes. Closing a second time
  // does nothing and tells nobody.
  function closeGroup(window: CareWindow): CareWindow {
    if (!window.conversationRef || !hasOpenGroup(window)) return window
    chat.change(window.conversationRef, { closedAt: clock.now() })
    wire.toMembers(window.conversationRef, 'chat:conversation', {})
    return window
  }

  // The group is opened while the changes are being put together, so its id is stored along with
  // the new status. A price of 0 leaves payment null.
  const confirm = (window: CareWindow) =>
    change(window, {
      status: 'confirmed',
      payment: window.priceToman ? 'held' : null,
      conversationRef: openGroup(window),
    })

  // The agreed price is written before confirm runs, since confirm reads it from the window: one
  // asked at 500 and accepted at 0 must not end up with held money.
  const accept = (window: CareWindow, priceToman: number) =>
    priceToman > 0
      ? change(window, { priceToman, status: 'awaiting_payment', payment: 'pending' })
      : confirm(change(window, { priceToman }))

  // Only held money is refunded. A pending payment becomes null with the status cancelled, which
  // pay looks for if the money arrives later.
  function cancel(window: CareWindow): CareWindow {
    const changes: Partial<CareWindow> =
      window.payment === 'held'
        ? { status: 'refunded', payment: 'refunded' }
        : { status: 'cancelled', payment: null }
    return closeGroup(change(window, changes))
  }

  // A free window keeps its null payment; any other becomes released.
  const complete = (window: CareWindow, by: Side | 'system', completedAt = store.instant()) =>
    closeGroup(
      change(window, {
        status: 'completed',
        payment: window.payment && 'released',
        completedBy: by,
        completedAt,
      }),
    )

  /** What time alone has to do next with this window, if anything. */
  function dueStep(window: CareWindow): (() => CareWindow) | undefined {
    const { status, startsAt, endsAt } = window
    // Times are compared as text, which gives the right order only while all of them have the UTC
    // form of toISOString.
    const now = store.instant()
    if (now < startsAt) return undefined
    if (UNCONFIRMED.includes(status)) return () => cancel(window)
    if (status === 'confirmed') return () => change(window, { status: 'in_progress' })
    // Comes before the deadline and holds for every status that gets this far. Once the group is
    // closed the condition fails, so the next round can go on to the deadline; without that
    // condition catchUp would never finish.
    if (now >= endsAt && hasOpenGroup(window)) return () => closeGroup(window)
    // A window that ends at 18:00 completes itself at 18:00 the next day. The deadline is stored
    // as completedAt, however late catchUp runs.
    const deadline = new Date(Date.parse(endsAt) + CONFIRMS_ITSELF_MS).toISOString()
    const isOpen = status === 'in_progress' || status === 'completed_pending'
    return isOpen && now >= deadline ? () => complete(window, 'system', deadline) : undefined
  }

  // Calling dueStep changes nothing, as it only returns the step, so this can be asked freely.
  const due = () => db.all<CareWindow>('SELECT * FROM careWindows').filter(dueStep)

  function catchUp(): void {
    for (const window of due()) {
      let step = dueStep(window)
      // Repeats until nothing is due: a confirmed window left alone until two days after its end
      // starts, has its group closed and completes in one call. Each step must therefore end the
      // condition that made it due.
      while (step) step = dueStep(step())
    }
  }

  /** The same routes, for which time has done its work before they answer. */
  const upToDate = (routes: Route[]): Route[] =>
    routes.map((one) => ({
      ...one,
      answer(call) {
        catchUp()
        return one.answer(call)
      },
    }))

  /** Money for a window that was cancelled while the payer was at the bank goes back. */
  function pay(id: string): void {
    // Must run first: if the start has passed, the unpaid window is cancelled here and the money
    // goes back below instead of confirming it. Calling again for the same window changes nothing,
    // since neither branch fits any more.
    catchUp()
    const window = find(id)
    if (window?.payment === 'pending') {
      tell(confirm(window), 'host', 'هزینهٔ مراقبت پرداخت شد و نوبت تأیید شد.')
    } else if (window?.status === 'cancelled') {
      change(window, { status: 'refunded', payment: 'refunded' })
    }
  }

  // Only a rating by the seeker gets a hostUid, which is what puts it on the host's page and into
  // the average.
  const rate = (window: CareWindow, side: Side, said: Said, at = store.instant()) =>
    store.add('careRatings', {
      ...said,
      at,
      windowId: window.id,
      fromUid: uidOfSide(window, side),
      hostUid: side === 'seeker' ? window.hostUid : null,
    }).id

  return {
    find,
    change,
    tell,
    request,
    openGroup,
    accept,
    pay,
    cancel,
    complete,
    rate,
    due,
    catchUp,
    upToDate,
  }
}
