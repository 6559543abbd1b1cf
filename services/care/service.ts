/*
 * Builds two sets of routes, under /family and /practitioner, by which a code made on one side
 * becomes a care connection once the other side enters it. A family's code carries the offer
 * (child, level, branches) from the start; a practitioner's code carries none, and the family
 * supplies the offer on accepting. Both ways run their checks first and meet in connect, which
 * closes the invite and begins the connection. Either side can later end it through end, each with
 * its own test of ownership and its own reason.
 */
import { verificationOf } from '../auth/practice.ts'
import type { PersonaCode } from '../ground/accounts.ts'
import { BASES } from '../ground/config.ts'
import { listOf, Malformed, oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Caller, Refusal, type Route, route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'
import { createSkillsAccess } from '../skills/access.ts'
import { mapOf } from '../skills/map.ts'
import {
  type Connection,
  connectionsSchema,
  createCareConnections,
  type EndReason,
  isActive,
  LEVELS,
  type Offer,
} from './connections.ts'
import { createCareDriver } from './driver.ts'
import {
  CODE_ALPHABET,
  CODE_LENGTH,
  createCareInvites,
  type Invite,
  invitesSchema,
  refusal,
} from './invites.ts'
import { seedClients } from './seed/clients.ts'

/**
 * Takes its alphabet and length from the invites module, so the shape accepted here follows the
 * codes made there. The alphabet goes into a character class unescaped, so a character such as "]"
 * or "\" in it would change the pattern.
 */
const code = text(new RegExp(`^[${CODE_ALPHABET}]{${CODE_LENGTH}}$`), 'must be a bare care code')
const childRef = text(/^journey:.+$/, 'must be "journey:" and the id of a child')
/**
 * The first character must not be blank and up to most - 1 more may follow, so upTo(80) builds
 * ^\S.{0,79}$. The s flag lets line breaks through, and u counts a character outside the basic
 * plane as one.
 */
const upTo = (most: number) =>
  text(new RegExp(`^\\S.{0,${most - 1}}$`, 'su'), `must have 1 to ${most} characters`)

/**
 * Shared by issuing and accepting on the family's side, so both take the same offer. Whether the
 * branches exist is left to checkOffer, because that needs the map.
 */
const OFFER = {
  childRef,
  childDisplayName: upTo(80),
  level: oneOf(...LEVELS),
  branches: listOf(text(), 20),
  label: optional(upTo(40)),
}

const BY_ID = { bearer: true, params: { id: text() } } as const
const BY_CODE = { bearer: true, body: { code } } as const

/**
 * Null must stay null: new Date(null) would give the first instant of 1970.
 */
const instant = (at: number | null) => (at === null ? null : new Date(at).toISOString())

/**
 * Flattens the offer into the invite and drops the uid. A practitioner's invite has a null offer,
 * which spreads to nothing, so its description has no offer fields.
 */
function describeInvite({ uid, offer, createdAt, expiresAt, ...same }: Invite) {
  return { ...same, ...offer, createdAt: instant(createdAt), expiresAt: instant(expiresAt) }
}

/** How a family lets a practitioner work with its child, and how either of them ends it. */
export function createCare(ground: Ground) {
  const { db, accounts, settings } = ground
  const access = createSkillsAccess(ground)
  const invites = createCareInvites(ground)
  const connections = createCareConnections(ground)

  // Looked up on each call and not kept here, so a change of status shows at the next request.
  const isVerified = (uid: string) => verificationOf(ground, uid).status === 'verified'

  // An unknown account still gets an answer, with displayName and profession undefined.
  function practitionerOf(uid: string) {
    const { displayName, profession } = accounts.find(uid) ?? {}
    return { practitioner: { uid, displayName, profession }, practitionerVerified: isVerified(uid) }
  }

  // Works for either side: the bare uid gives way to the practitioner's details, and status is
  // derived from the connection instead of being stored as a word.
  function describe(connection: Connection) {
    const { uid, startedAt, endedAt, ...same } = connection
    return {
      ...same,
      ...practitionerOf(uid),
      status: isActive(connection) ? 'active' : 'ended',
      startedAt: instant(startedAt),
      endedAt: instant(endedAt),
      scope: null,
    }
  }

  // Asks as the family persona whatever persona the caller has, which lets checkPair look up the
  // children of a practitioner's account as well.
  const childRefsOf = (uid: string) => access.childRefsOf({ uid, apc: 'family' })

  function checkGuardian(uid: string, child: string): void {
    if (!childRefsOf(uid).includes(child)) throw refusal(403, 'NOT_GUARDIAN', 'Not your child')
  }

  // Being a guardian is checked before the branches, so an offer for another's child is refused as
  // such even if its branches are wrong too. An empty list of branches passes.
  function checkOffer(uid: string, offer: Offer): void {
    checkGuardian(uid, offer.childRef)
    const known = mapOf(ground).branches.map(({ key }) => key)
    if (offer.branches.some((key) => !known.includes(key))) {
      throw new Malformed('branches', 'must be keys of the map')
    }
  }

  // Takes the practitioner's uid, which is the caller on one side and the maker of the code on the
  // other. With licenceRequired off it lets everyone pass, so a connection may show
  // practitionerVerified as false.
  function checkVerified(uid: string): void {
    if (settings.licenceRequired && !isVerified(uid)) {
      throw refusal(403, 'PRACTITIONER_NOT_VERIFIED', 'The number is not verified')
    }
  }

  /** Whether this practitioner may begin with this child. */
  function checkPair(uid: string, child: string): void {
    // Only memberships that were accepted and not removed count; an unanswered invitation into a
    // family does not bar the practitioner.
    const families = db.all<{ ownerUid: string }>(
      `SELECT ownerUid FROM familyMembers
       WHERE uid = ? AND acceptedAt IS NOT NULL AND removedAt IS NULL`,
      uid,
    )
    // Joins the account's own children with those of each family it belongs to. If the
    // practitioner is an accepted member of the family that A owns, and A has the child journey:7,
    // then a connection to journey:7 is refused.
    if ([uid, ...families.map(({ ownerUid }) => ownerUid)].flatMap(childRefsOf).includes(child)) {
      throw refusal(409, 'CARE_OWN_CHILD', 'The practitioner is of the family of this child')
    }
    // Ended connections do not count, so the same pair may begin again.
    if (connections.between(uid, child).some(isActive)) {
      throw refusal(409, 'CARE_CONNECTION_EXISTS', 'They are connected already')
    }
  }

  /** A code that the other side made. */
  function entered({ uid, apc }: Caller, typed: string): Invite {
    // A code is only for the side that did not make it: a family enters a practitioner's code and
    // the other way round.
    const invite = invites.enter(uid, typed)
    if (invite.issuedBy === apc) throw refusal(409, 'WRONG_CONTEXT', 'This is for the other side')
    // An account that acts under the other persona passes the check above, so the uid has to be
    // compared too.
    if (invite.uid === uid) throw refusal(409, 'CARE_SELF_CONNECTION', 'You made this code')
    return invite
  }

  // What previewing and redeeming have in common on the practitioner's side. Verification comes
  // before the code is looked up, and the pair is checked last because the child is known only
  // from the offer.
  function offeredTo(caller: Caller, typed: string): Invite & { offer: Offer } {
    checkVerified(caller.uid)
    const { offer, ...invite } = entered(caller, typed)
    // The caller here is a practitioner, so the code came from a family, whose invites are issued
    // with an offer. A missing one is broken data and not the caller's mistake, hence an Error and
    // no refusal.
    if (!offer) throw new Error(`The family's code ${typed} offers nothing`)
    checkPair(caller.uid, offer.childRef)
    return { ...invite, offer }
  }

  // The uid is the practitioner's on both ways in. It checks nothing itself, so checkOffer or
  // offeredTo and the pair check must have run before.
  function connect(invite: Invite, uid: string, offer: Offer) {
    invites.close(invite, 'redeemed')
    return describe(connections.begin(uid, offer))
  }

  // A connection that is not the caller's gets the same 404 as one that does not exist, and this
  // comes before the check for an ended one, so a stranger learns nothing of its state. Refusing a
  // second end keeps the first reason.
  function end(id: string, isOwn: (connection: Connection) => boolean, reason: EndReason) {
    const connection = connections.find(id)
    if (!connection || !isOwn(connection)) {
      throw refusal(404, 'CARE_CONNECTION_NOT_FOUND', 'There is no such connection')
    }
    if (!isActive(connection)) throw refusal(409, 'CARE_CONNECTION_ENDED', 'It has ended already')
    return describe(connections.end(connection, reason))
  }

  /** Puts the routes of one side under its name, where only its persona gets an answer. */
  function side(persona: PersonaCode, own: Route[]): Route[] {
    // These serve both sides with the same code; the persona passed along keeps the invites of an
    // account's two sides apart.
    const onBothSides = [
      route('GET', '/care-invites', { bearer: true, query: { status: oneOf('open') } }, (call) => ({
        invites: invites.openOf(call.caller.uid, persona).map(describeInvite),
      })),
      route('POST', '/care-invites/:id/cancel', BY_ID, ({ caller, params }) =>
        invites.cancel(caller.uid, persona, params.id),
      ),
    ]
    return [...onBothSides, ...own].map((one) => ({
      ...one,
      path: `/${persona}${one.path}`,
      answer(call) {
        // Read at each call, so turning the switch takes effect without building the routes anew.
        // It comes before the persona check, so with skills off both personas get the same 404.
        if (!settings.switches.skills) throw new Refusal(404, 'Not offered here')
        if ((call.caller as Caller | undefined)?.apc !== persona) {
          throw refusal(403, 'CONTEXT_REQUIRED', `This needs the persona ${persona}`)
        }
        return one.answer(call)
      },
    }))
  }

  const family = side('family', [
    route('POST', '/care-invites', { bearer: true, body: OFFER }, ({ caller, body }) => {
      // Checked before issuing, so no code comes into being for an offer that would not hold.
      checkOffer(caller.uid, body)
      return describeInvite(invites.issue(caller.uid, 'family', body))
    }),

    route('POST', '/care-invites/preview', BY_CODE, ({ caller, body }) => {
      const { uid, expiresAt } = entered(caller, body.code)
      return { ...practitionerOf(uid), expiresAt: instant(expiresAt) }
    }),

    route(
      'POST',
      '/care-invites/accept',
      { bearer: true, body: { code, ...OFFER } },
      ({ caller, body: { code: typed, ...offer } }) => {
        // The mirror of offeredTo: the offer comes from the caller, while verification and the
        // pair check concern invite.uid, the practitioner who made the code.
        checkOffer(caller.uid, offer)
        const invite = entered(caller, typed)
        checkVerified(invite.uid)
        checkPair(invite.uid, offer.childRef)
        return connect(invite, invite.uid, offer)
      },
    ),

    route(
      'GET',
      '/care-connections',
      { bearer: true, query: { status: oneOf('all'), childRef: optional(childRef) } },
      ({ caller, query }) => {
        if (query.childRef) checkGuardian(caller.uid, query.childRef)
        return { connections: childRefsOf(caller.uid).flatMap(connections.ofChild).map(describe) }
      },
    ),

    route('POST', '/care-connections/:id/revoke', BY_ID, ({ caller, params }) =>
      end(params.id, (one) => childRefsOf(caller.uid).includes(one.childRef), 'revoked_by_family'),
    ),
  ])

  const practitioner = side('practitioner', [
    route('POST', '/care-invites', { bearer: true }, ({ caller }) => {
      checkVerified(caller.uid)
      return describeInvite(invites.issue(caller.uid, 'practitioner', null))
    }),

    route('POST', '/care-invites/preview', BY_CODE, ({ caller, body }) => {
      const { offer, expiresAt } = offeredTo(caller, body.code)
      // The childRef is left out, so before redeeming the practitioner sees the child's display
      // name but not its id.
      const { childDisplayName: displayName, level, branches, label } = offer
      return { child: { displayName }, level, branches, label, expiresAt: instant(expiresAt) }
    }),

    route('POST', '/care-invites/redeem', BY_CODE, ({ caller, body }) => {
      // Runs the checks again, since things may have changed after a preview, such as the pair
      // having connected by another code.
      const invite = offeredTo(caller, body.code)
      return connect(invite, caller.uid, invite.offer)
    }),

    route(
      'GET',
      '/care-connections',
      { bearer: true, query: { status: oneOf('active', 'ended') } },
      ({ caller, query }) => ({
        connections: connections
          .ofPractitioner(caller.uid)
          .filter((one) => isActive(one) === (query.status === 'active'))
          .map(describe),
      }),
    ),

    route('POST', '/care-connections/:id/leave', BY_ID, ({ caller, params }) =>
      end(params.id, ({ uid }) => uid === caller.uid, 'left_by_practitioner'),
    ),
  ])

  return {
    base: BASES.authBaseUrl,
    schema: invitesSchema + connectionsSchema,
    seed: seedClients,
    routes: [...family, ...practitioner],
    // A family's dealings with centres.
    driver: (tools) => ({ care: createCareDriver(ground, tools) }),
  } satisfies Service
}
