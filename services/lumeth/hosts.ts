/*
 * Keeps what hosts say of their home, the documents that back it and the ratings families leave,
 * and decides who may see them. The listing is stored as one JSON text for each host, while
 * completeness, verification and average are worked out on reading. Others reach a host through
 * offerOf, which hides a listing that may not be offered; listingOf reads it regardless, so the
 * host can go on editing it. A verification begins as pending in submit and is settled by decide.
 */
import { listOf, Malformed, oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'
import { BY_ID, byIdAndVerb, conflict } from '../journey/store.ts'
import { createPeerFileRules } from './files.ts'
import { checkListing, isComplete, type Listing, listingFields, refusedField } from './listing.ts'
import { createLumethStore, unavailable } from './store.ts'

/**
 * How many different documents each kind needs, exactly: fewer are refused as well as more.
 */
const DOCUMENTS = { identity: 3, credential: 1 }

export interface Verification {
  id: string
  uid: string
  kind: keyof typeof DOCUMENTS
  documentRefs: string
  state: 'pending' | 'verified' | 'rejected'
  reason: string | null
  decidedAt: string | null
  discretionary: number
}

export interface Rating {
  id: string
  windowId: string
  fromUid: string
  /** On whose page it stands; what a host says of a family stands nowhere. */
  hostUid: string | null
  stars: number
  text: string
  at: string
  replyText: string | null
  replyAt: string | null
}

/**
 * Leaves the uid and the document refs out of the answer, and turns the stored 0 or 1 into a
 * boolean.
 */
const describeVerification = ({ uid, documentRefs, discretionary, ...same }: Verification) => ({
  ...same,
  discretionary: discretionary === 1,
})

/**
 * A null replyText is what marks a review without a reply, here and in the check before a new one
 * is written.
 */
const describeReview = ({ windowId, hostUid, replyText, replyAt, ...same }: Rating) => ({
  ...same,
  reply: replyText === null ? null : { text: replyText, at: replyAt },
})

/** The people who offer their home: what they say of it, what staff checked, what families found. */
export function createHosts(ground: Ground) {
  const { db, accounts } = ground
  const store = createLumethStore(ground)
  const files = createPeerFileRules(ground)

  function listingOf(uid: string): Listing | undefined {
    const kept = db.get<{ listing: string }>('SELECT listing FROM hostListings WHERE uid = ?', uid)
    return kept && JSON.parse(kept.listing)
  }

  const save = (uid: string, listing: Listing) =>
    db.put('hostListings', { uid, listing: JSON.stringify(listing) })

  /** A host whose family has turned peer care off, or whose account is gone, offers nothing. */
  function offerOf(uid: string): Listing | undefined {
    const child = store.childOf(uid)
    const isGone = !accounts.personasOf(uid).includes('family')
    // A host without a child needs no consent; only a child that lacks one takes the offer away.
    // The stored listing is untouched, so it is offered again once the consent is back.
    return isGone || (child && !store.consentOf(child.id)) ? undefined : listingOf(uid)
  }

  // The newest submission comes first, by order of insertion.
  const verificationsOf = (uid: string) =>
    db.all<Verification>('SELECT * FROM hostVerifications WHERE uid = ? ORDER BY rowid DESC', uid)

  // One verified row of a kind is enough, even when another of that kind was rejected.
  function verifiedOf(uid: string) {
    const kinds = verificationsOf(uid).flatMap((one) => (one.state === 'verified' ? one.kind : []))
    return { identity: kinds.includes('identity'), credential: kinds.includes('credential') }
  }

  const reviewsOf = (uid: string) =>
    db.all<Rating>('SELECT * FROM careRatings WHERE hostUid = ? ORDER BY at DESC', uid)

  function standingOf(uid: string) {
    const reviews = reviewsOf(uid)
    const stars = reviews.reduce((sum, review) => sum + review.stars, 0)
    // Dividing by at least 1 avoids 0 / 0, so a host without reviews has an average of 0 and a
    // count of 0. Reviews of 5 and 4 stars give 4.5.
    return {
      rating: { avg: stars / (reviews.length || 1), count: reviews.length },
      verified: verifiedOf(uid),
      hostedCount: store.windowsWhere("hostUid = ? AND status = 'completed'", uid).length,
    }
  }

  // Null means that the user is not shown as a host on family cards. A paused listing loses its
  // badge, but checkVisitor does not look at the pause, so its page still opens.
  function badgeOf(uid: string) {
    const listing = offerOf(uid)
    if (!listing || !isComplete(listing) || listing.listingPaused) return null
    return { price: listing.price, ...standingOf(uid) }
  }

  // Does not ask who is looking, so a route for visitors has to call checkVisitor before it.
  function ownListing(uid: string) {
    const listing = listingOf(uid)
    if (!listing) throw unavailable('host_not_found')
    return { ...listing, complete: isComplete(listing), verified: verifiedOf(uid) }
  }

  /** A home is described to its host, and to families that have opted in themselves. */
  function checkVisitor(uid: string, hostUid: string): void {
    // Hosts see their own page even while the listing is incomplete or not on offer.
    if (uid === hostUid) return
    const listing = offerOf(hostUid)
    const isShown = listing && isComplete(listing) && !store.isBlocked([uid], [hostUid])
    // An incomplete listing, a block and a visitor without consent all end in the same
    // host_not_found, so the answer does not tell which it was.
    if (!isShown || !store.consentOf(store.childOf(uid)?.id ?? '')) {
      throw unavailable('host_not_found')
    }
  }

  // Checks nothing itself: number, ownership and earlier submissions are checked by the route
  // before it gets here.
  const submit = (uid: string, kind: Verification['kind'], documentRefs: string[]): Verification =>
    store.add('hostVerifications', {
      uid,
      kind,
      documentRefs: JSON.stringify(documentRefs),
      state: 'pending' as const,
      reason: null,
      decidedAt: null,
      discretionary: 0,
    })

  function decide(id: string, decision: Partial<Verification>): void {
    // The decision is spread last, so a decidedAt given in it wins over the present moment.
    const changes = { decidedAt: store.instant(), ...decision }
    store.change<Partial<Verification> & { id: string }>('hostVerifications', { id }, changes)
  }

  const verification = '/v1/me/host/verification'
  const routes = [
    route('GET', '/v1/me/host', { bearer: true }, ({ caller }) => ownListing(caller.uid)),

    route('PUT', '/v1/me/host', { bearer: true, body: listingFields }, ({ caller, body }) => {
      // Both checks come before save, so a refused body leaves the stored listing as it was. The
      // photos must be finished public uploads of this host.
      checkListing(body)
      if (!files.areOwn(caller.uid, body.home.photoRefs, 'public')) {
        throw refusedField('home.photoRefs')
      }
      save(caller.uid, body)
      return ownListing(caller.uid)
    }),

    route('GET', '/v1/hosts/:id', BY_ID, ({ caller, params: { id: uid } }) => {
      checkVisitor(caller.uid, uid)
      return {
        ...ownListing(uid),
        ...standingOf(uid),
        uid,
        name: store.nameOf(uid),
        avatarRef: accounts.find(uid)?.avatarUrl ?? null,
        reviews: reviewsOf(uid).map(describeReview),
      }
    }),

    route('GET', verification, { bearer: true }, ({ caller }) =>
      verificationsOf(caller.uid).map(describeVerification),
    ),

    route(
      'POST',
      verification,
      {
        bearer: true,
        body: { kind: oneOf('identity', 'credential'), documentRefs: listOf(text(), 3) },
      },
      ({ caller: { uid }, body: { kind, documentRefs } }) => {
        // Counting through a Set makes repeats worthless: for identity, [a, a, b] counts as 2 and
        // is refused.
        if (new Set(documentRefs).size !== DOCUMENTS[kind]) {
          throw new Malformed('documentRefs', `must be ${DOCUMENTS[kind]} different ones`)
        }
        if (!listingOf(uid)) throw unavailable('host_not_found')
        if (!files.areOwn(uid, documentRefs, 'private')) {
          throw new Refusal(422, 'These are no documents of yours', { code: 'bad_document' })
        }
        // A pending or verified submission blocks another of the same kind, and a rejected one
        // does not. The two kinds do not block each other.
        if (verificationsOf(uid).some((one) => one.kind === kind && one.state !== 'rejected')) {
          throw conflict('already_submitted', 'Staff have these documents')
        }
        return describeVerification(submit(uid, kind, documentRefs))
      },
    ),

    route(
      'POST',
      '/v1/ratings/:act',
      {
        ...byIdAndVerb('reply', 'report'),
        body: { text: optional(text()), reason: optional(text()) },
      },
      ({ caller: { uid }, params, body: { text, reason } }) => {
        const [id, verb] = params.act
        // A reply needs text and no reason, a report a reason and no text. A reply that carries
        // both is refused, as is one with neither.
        if (verb === 'reply' ? !text || reason : !reason || text) {
          throw new Malformed('body', 'must hold the text of a reply, or the reason of a report')
        }
        const rating = db.get<Rating>('SELECT * FROM careRatings WHERE id = ?', id)
        // A rating a host gave a family has no hostUid, and is answered like one that does not
        // exist.
        if (!rating?.hostUid) throw unavailable()
        checkVisitor(uid, rating.hostUid)
        // Reporting ends here, before the check for the host, so both the host and a permitted
        // visitor can report. What follows is for replies alone.
        if (verb === 'report') return db.put('careRatingReports', { ratingId: id, uid, reason })
        if (rating.hostUid !== uid) throw new Refusal(403, 'Only the host replies')
        // A reply is written once; there is no way here to replace it.
        if (rating.replyText !== null) throw conflict('already_replied', 'There is a reply')
        store.change('careRatings', rating, { replyText: text, replyAt: store.instant() })
      },
    ),
  ]

  // Lists the ids that wait and settles one of them as verified, with no reason given.
  const reviewDocuments = {
    waiting: () =>
      db
        .all<Verification>("SELECT id FROM hostVerifications WHERE state = 'pending'")
        .map(({ id }) => id),
    finish: (id: string) => decide(id, { state: 'verified' }),
  }

  return {
    routes,
    reviewDocuments,
    listingOf,
    offerOf,
    save,
    badgeOf,
    reviewsOf,
    verificationsOf,
    submit,
    decide,
  }
}
