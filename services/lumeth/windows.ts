/*
 * Builds the routes by which a seeker and a host arrange, follow and rate a care window. A call
 * about one window first passes `own`, which finds the window and the caller's side; then side and
 * status are checked, `life` makes the change, and `describe` shapes the result for that side.
 * Refusals are thrown, and the checks here run before the other side is told anything. Nothing is
 * kept between calls except in the database.
 */
import { listOf, Malformed, moment, oneOf, optional, text, wholeNumber } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'
import { BY_ID, byIdAndVerb, conflict } from '../journey/store.ts'
import { notesOn } from './compatibility.ts'
import { createFamilies } from './families.ts'
import { createHosts } from './hosts.ts'
import { BOOKED, createWindowLife, UNCONFIRMED } from './life.ts'
import { anyText, isComplete, type Listing } from './listing.ts'
import { createProfiles, SHAREABLE_SECTIONS } from './profiles.ts'
import {
  type CareWindow,
  createLumethStore,
  HOUR_MS,
  hoursOf,
  isActive,
  type Side,
  uidOfSide,
  unavailable,
} from './store.ts'

const SHORTEST_HOURS = 0.5
/**
 * How long a reported arrival may wait for the host's confirmation before it is shown as
 * unconfirmed.
 */
const ARRIVAL_PATIENCE_MS = HOUR_MS / 2

type Call = { headers: Headers; origin: string }
type Span = Pick<CareWindow, 'startsAt' | 'endsAt'>

const otherSide = (side: Side): Side => (side === 'host' ? 'seeker' : 'host')
const stale = () => conflict('invalid_status', 'The window has moved on')
const wrongSide = () => new Refusal(403, 'This is for the other side', { code: 'wrong_side' })
const refused = (code: string) => new Refusal(422, 'This cannot be asked', { code })

/**
 * Null leaves the price for the host to name on accepting, while 0 means free. Otherwise the
 * amount is per hour: 120,000 for 2.5 hours makes 300,000.
 */
function priceOf({ price }: Listing, span: Span): number | null {
  if (price.kind === 'negotiable') return null
  return price.kind === 'free' ? 0 : Math.round((price.amountToman ?? 0) * hoursOf(span))
}

/** What the two sides of a care window may read of it and do with it. */
export function windowRoutes(
  ground: Ground,
  paymentUrlOf: (window: CareWindow, call: Call) => string,
) {
  const { db, accounts } = ground
  const store = createLumethStore(ground)
  const life = createWindowLife(ground)
  const hosts = createHosts(ground)
  const families = createFamilies(ground)
  const profiles = createProfiles(ground)

  // Whoever is not the host counts as the seeker, even a stranger, so the answer means something
  // only after the check in `own`.
  const sideOf = (window: CareWindow, uid: string): Side =>
    window.hostUid === uid ? 'host' : 'seeker'

  // A stranger is taken for the seeker, fails the comparison with the seeker's uid, and gets the
  // same 404 as for a window that does not exist.
  function own(uid: string, id: string) {
    const window = life.find(id)
    if (!window || uidOfSide(window, sideOf(window, uid)) !== uid) throw unavailable()
    return { window, side: sideOf(window, uid) }
  }

  const hasRated = (window: CareWindow, side: Side) =>
    db.get(
      'SELECT 1 FROM careRatings WHERE windowId = ? AND fromUid = ?',
      window.id,
      uidOfSide(window, side),
    ) !== undefined

  // Instants share one ISO form, so comparing the strings compares the times. A report from 16:00
  // is still waiting at 16:29 and overdue at 16:30. Once the window is no longer active, an
  // unanswered report is overdue at once; without a report nothing is.
  function handoverOf(window: CareWindow) {
    const { arrivalReportedAt, arrivalConfirmedAt } = window
    const isOverdue =
      arrivalReportedAt !== null &&
      (!isActive(window) || arrivalReportedAt <= store.instant(-ARRIVAL_PATIENCE_MS))
    const arrivalUnconfirmed = isOverdue && arrivalConfirmedAt === null
    return { arrivalReportedAt, arrivalConfirmedAt, arrivalUnconfirmed }
  }

  // The four fields taken out of `same` return in another shape, under `handover` and
  // `completedBy`. The latter lists uids in the order in which the sides spoke: marked by the
  // seeker and completed by the host gives the seeker's uid, then the host's. An ending by the
  // system adds nobody.
  function describe(window: CareWindow, role: Side, call: Call) {
    const { arrivalReportedAt, arrivalConfirmedAt, markedDoneBy, completedBy, ...same } = window
    // Decides whether `paymentUrlOf` is called at all, which matters because that call opens an
    // order. The host sees the payment's status with a null URL.
    const isToPay = role === 'seeker' && window.payment === 'pending'
    return {
      ...same,
      role,
      hostName: store.nameOf(window.hostUid),
      seekerName: store.nameOf(window.seekerUid),
      personName: store.child(window.personId).firstName,
      sections: JSON.parse(window.sections),
      payment: window.payment && {
        holdId: `hold_${window.id}`,
        status: window.payment,
        paymentUrl: isToPay ? paymentUrlOf(window, call) : null,
      },
      completedBy: [markedDoneBy, completedBy].flatMap((side) =>
        side && side !== 'system' ? uidOfSide(window, side) : [],
      ),
      ratings: { mine: hasRated(window, role), theirs: hasRated(window, otherSide(role)) },
      handover: handoverOf(window),
    }
  }

  // Touching ends do not overlap: 14:00 to 16:00 leaves room for 16:00 to 18:00. The span's end is
  // bound before its start, to match the order of the placeholders. `whose` goes into the SQL as
  // text, so its type admits two column names and nothing else.
  const overlapping = (whose: 'hostUid' | 'personId', id: string, { startsAt, endsAt }: Span) =>
    store.windowsWhere(`${whose} = ? AND startsAt < ? AND endsAt > ?`, id, endsAt, startsAt)

  // Counts booked windows only, so open requests take no place. With room for two children, one
  // booking leaves the home open and a second fills it. A host without a listing counts as having
  // room for one.
  const isFull = (hostUid: string, span: Span) =>
    overlapping('hostUid', hostUid, span).filter(({ status }) => BOOKED.includes(status)).length >=
    (hosts.listingOf(hostUid)?.availability.maxChildren ?? 1)

  /** Never with 409: clients tell no reason for a conflict. */
  function checkRequest(personId: string, hostUid: string, span: Span): Listing {
    // When several reasons apply, the first one in this order is the code that the client gets: a
    // parent who asks for their own home hears `self_request`, even if it has no listing.
    const parents = store.guardiansOf(personId)
    const listing = hosts.offerOf(hostUid)
    if (parents.includes(hostUid)) throw refused('self_request')
    if (!listing) throw refused('host_not_found')
    if (store.isBlocked(parents, [hostUid])) throw refused('blocked')
    if (listing.listingPaused) throw refused('host_paused')
    if (!isComplete(listing)) throw refused('host_incomplete')
    // Comparing strings works here because the route has already brought both ends into the same
    // UTC form.
    if (span.endsAt <= span.startsAt) throw refused('end_before_start')
    if (span.startsAt <= store.instant()) throw refused('window_in_past')
    // The length is rounded to the quarter hour first: 35 minutes count as 0.5 and pass, 20
    // minutes count as 0.25 and do not.
    if (hoursOf(span) < SHORTEST_HOURS) throw refused('window_too_short')
    if (hoursOf(span) > (listing.availability.maxHours ?? 0)) throw refused('window_too_long')
    // For the child an unanswered request counts too, unlike in `isFull`: a child can wait for one
    // host at a time, while a host may hold several requests for the same hours.
    const isTaken = overlapping('personId', personId, span).some(
      ({ status }) => status === 'requested' || BOOKED.includes(status),
    )
    if (isTaken || isFull(hostUid, span)) throw refused('overlapping_window')
    return listing
  }

  // The side is checked first, so a seeker gets the 403 even when the window has already been
  // answered.
  function checkUnanswered(window: CareWindow, side: Side): void {
    if (side !== 'host') throw wrongSide()
    if (window.status !== 'requested') throw stale()
  }

  // The last word belongs to the side that did not speak first, so nobody can complete a window
  // alone by saying it twice.
  function finish(window: CareWindow, side: Side): CareWindow {
    if (window.status !== 'completed_pending' || window.markedDoneBy === side) throw stale()
    return life.complete(window, side)
  }

  type Said = { priceToman?: number; reason?: string }
  // The keys are the verbs of the route below, which picks the act by name.
  const acts = {
    accept(window: CareWindow, side: Side, { priceToman }: Said) {
      checkUnanswered(window, side)
      // Exactly one of the two prices must exist. With neither, both comparisons are true; with
      // both, both are false; either way they are equal and the call is refused.
      if ((window.priceToman === null) === (priceToman === undefined)) {
        throw new Malformed('priceToman', 'must be given when the window has none, and only then')
      }
      // Checked again because other requests may have been accepted since this one was made.
      if (isFull(window.hostUid, window)) throw conflict('overlapping_window', 'The home is full')
      life.tell(window, 'seeker', 'میزبان درخواست مراقبت را پذیرفت.')
      return life.accept(window, priceToman ?? window.priceToman ?? 0)
    },

    decline(window: CareWindow, side: Side, { reason }: Said) {
      checkUnanswered(window, side)
      // The seeker is told a standard sentence when no reason is given, but the window does not
      // record that sentence as the reason.
      life.tell(window, 'seeker', reason ?? 'میزبان این بار نمی‌تواند.')
      return life.change(window, { status: 'declined', declineReason: reason })
    },

    cancel(window: CareWindow, side: Side) {
      // A host answers an open request by declining it; cancelling is for the seeker until then.
      if (window.status === 'requested' && side === 'host') throw wrongSide()
      if (window.status !== 'confirmed' && !UNCONFIRMED.includes(window.status)) throw stale()
      life.tell(window, otherSide(side), 'نوبت مراقبت لغو شد.')
      return life.cancel(window)
    },

    /** Both may say it without having heard of each other. */
    complete: (window: CareWindow, side: Side) =>
      window.status === 'in_progress'
        ? life.change(window, { status: 'completed_pending', markedDoneBy: side })
        : finish(window, side),

    confirm: finish,
  }

  // One route serves both sides: the seeker reports the arrival and the host confirms it, which is
  // possible only after the report.
  function recordArrival(window: CareWindow, side: Side): CareWindow {
    const field = side === 'host' ? 'arrivalConfirmedAt' : 'arrivalReportedAt'
    // Keeps the first time from being overwritten. It comes before the check of the status, so a
    // repeated report gets this answer even after the window has ended.
    if (window[field]) throw conflict('already_recorded', 'This was recorded before')
    if (!isActive(window) || (side === 'host' && !window.arrivalReportedAt)) throw stale()
    return life.change(window, { [field]: store.instant() })
  }

  function compatibilityOf(window: CareWindow, side: Side) {
    const listing = hosts.listingOf(window.hostUid)
    if (!listing || !BOOKED.includes(window.status)) throw unavailable()
    const child = store.child(window.personId)
    // A note must not tell the host what the family has kept back.
    const open: readonly string[] =
      side === 'host' ? JSON.parse(window.sections) : SHAREABLE_SECTIONS
    // Without the section the doses stay empty, so no note can arise from their times.
    const doses = open.includes('medication') ? profiles.dosesOf(child) : []
    // Times shared by several doses are merged: doses at a and b, and at b and c, give a, b and c.
    const known = {
      choices: profiles.choicesOf(child, open),
      isNonVerbal: open.includes('talks_understands') && profiles.talksOf(child) === 'no_words',
      doseTimes: [...new Set(doses.flatMap(({ times }) => times))].sort(),
    }
    return { notes: notesOn(known, listing) }
  }

  // Medication is kept out of the shared sections because it has three fields of its own. If the
  // family has not opened it, they read as no times, `unknown` and null, just as when nothing was
  // ever declared. The seeker's phone is given whatever sections are open.
  function careCardOf(window: CareWindow) {
    const child = store.child(window.personId)
    const open: string[] = JSON.parse(window.sections)
    const medicationTimes = open.includes('medication') ? profiles.dosesOf(child) : []
    const medicationStatusAt = open.includes('medication') ? child.noMedicationAt : null
    const unlisted = medicationStatusAt ? 'none_declared' : 'unknown'
    const sections = SHAREABLE_SECTIONS.filter((key) => key !== 'medication' && open.includes(key))
    return {
      ...profiles.share(child, sections),
      medicationTimes,
      medicationStatus: medicationTimes.length > 0 ? 'listed' : unlisted,
      medicationStatusAt,
      emergencyContact: accounts.find(window.seekerUid)?.phone ?? null,
    }
  }

  const all = '/v1/care-windows'
  const one = `${all}/:id`

  return [
    route(
      'POST',
      all,
      {
        bearer: true,
        body: {
          hostUid: text(),
          personId: text(),
          startsAt: moment,
          endsAt: moment,
          note: anyText,
          sections: listOf(oneOf(...SHAREABLE_SECTIONS), SHAREABLE_SECTIONS.length),
        },
      },
      ({ caller: { uid }, body, ...call }) => {
        // A child other than the caller's own is answered like one that does not exist.
        if (families.optedInChild(uid).id !== body.personId) throw unavailable()
        // Gives instants with different offsets one form, which the string comparisons in the
        // checks and in SQL rely on: 16:00+03:30 becomes 12:30Z.
        const inUtc = (at: string) => new Date(at).toISOString()
        const span = { startsAt: inUtc(body.startsAt), endsAt: inUtc(body.endsAt) }
        const priceToman = priceOf(checkRequest(body.personId, body.hostUid, span), span)
        // `span` is spread after `body`, so the UTC forms replace the instants as they were sent.
        const window = life.request({ ...body, ...span, seekerUid: uid, priceToman })
        life.tell(window, 'host', `${store.nameOf(uid)} درخواست مراقبت فرستاد.`)
        return describe(window, 'seeker', call)
      },
    ),

    route('GET', all, { bearer: true }, ({ caller: { uid }, ...call }) =>
      store
        .windowsWhere('? IN (hostUid, seekerUid)', uid)
        .map((window) => describe(window, sideOf(window, uid), call)),
    ),

    route('GET', one, BY_ID, ({ caller, params, ...call }) => {
      const { window, side } = own(caller.uid, params.id)
      return describe(window, side, call)
    }),

    route(
      'POST',
      `${all}/:act`,
      {
        ...byIdAndVerb('accept', 'decline', 'cancel', 'complete', 'confirm'),
        body: {
          priceToman: optional(wholeNumber(0, Number.MAX_SAFE_INTEGER)),
          reason: optional(text()),
        },
      },
      ({ caller, params, body, ...call }) => {
        const [id, verb] = params.act
        // Misplaced fields are refused before the window is looked up, so this answer tells
        // nothing about whether it exists.
        if (verb !== 'accept' && body.priceToman !== undefined) {
          throw new Malformed('priceToman', 'is only for accepting')
        }
        if (verb !== 'decline' && body.reason)
          throw new Malformed('reason', 'is only for declining')
        const { window, side } = own(caller.uid, id)
        // Describes the window that the act returns, so the caller sees the new status.
        return describe(acts[verb](window, side, body), side, call)
      },
    ),

    route('POST', `${one}/handover:arrival`, { ...BY_ID, body: {} }, (call) => {
      const { window, side } = own(call.caller.uid, call.params.id)
      return describe(recordArrival(window, side), side, call)
    }),

    route('GET', `${one}/compatibility`, BY_ID, ({ caller, params }) => {
      const { window, side } = own(caller.uid, params.id)
      return compatibilityOf(window, side)
    }),

    route('GET', `${one}/care-card`, BY_ID, ({ caller, params }) => {
      const { window, side } = own(caller.uid, params.id)
      // The seeker gets a 403 at any time, while the host gets a 404 outside the hours in which
      // the card is open.
      if (side !== 'host') throw wrongSide()
      if (!store.isCardOpen(window)) throw unavailable('card_closed')
      return careCardOf(window)
    }),

    route(
      'POST',
      `${one}/ratings`,
      { ...BY_ID, body: { stars: wholeNumber(1, 6), text: anyText } },
      ({ caller, params, body }) => {
        const { window, side } = own(caller.uid, params.id)
        // A window that only one side has marked as done is still `completed_pending` and cannot
        // be rated yet.
        if (window.status !== 'completed') throw stale()
        if (hasRated(window, side)) throw conflict('already_rated', 'Each side rates once')
        return { id: life.rate(window, side, body) }
      },
    ),

    route('GET', '/v1/persons/:id/care-history', BY_ID, ({ caller, params }) =>
      store
        .windowsWhere('personId = ?', store.ownChild(caller, params.id).id)
        .filter(({ status }) => !UNCONFIRMED.includes(status) && status !== 'declined')
        .map((window) => ({
          windowId: window.id,
          status: window.status,
          startsAt: window.startsAt,
          endsAt: window.endsAt,
          hostUid: window.hostUid,
          hostName: store.nameOf(window.hostUid),
          priceToman: window.priceToman,
          arrivalReportedAt: window.arrivalReportedAt,
          arrivalConfirmedAt: window.arrivalConfirmedAt,
          completedAt: window.completedAt,
          completedBy: window.completedBy,
        })),
    ),
  ]
}
