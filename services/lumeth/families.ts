/*
 * Decides which families may find each other, and keeps the links between them. Whether a child is
 * listed is worked out afresh on each call from its consent and the facts optInOf looks up, so a
 * profile that loses a fact drops out without a write. Searching and asking go through ownFamily,
 * which needs a listed child, while reading and answering links needs only the consent. A link
 * starts as requested and becomes accepted or declined, and these writes all end in link, which
 * keeps one row for a pair.
 */
import { flag, oneOf, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'
import { BY_ID, byIdAndVerb, conflict, type Person } from '../journey/store.ts'
import { createHosts } from './hosts.ts'
import { createPlaces, kmBetween, type Place } from './places.ts'
import { createProfiles, OPEN_SECTIONS } from './profiles.ts'
import { createLumethStore, type Link, unavailable } from './store.ts'

/**
 * With fewer than three other families inside 8 km, the search reaches out to 25 km. Two at 5 km
 * and one at 12 km are all shown; with three at 5 km the one at 12 km stays out, unless it is
 * connected.
 */
const RADIUS_KM = 8
const WIDENED_KM = 25
const FEWEST_FAMILIES = 3
/** Answers that bring no two families together: clients have no words for them. */
const NO_REASON = /^(answers_yes_no|points_to_ask|washes_alone|\w+_not_yet)$/

/**
 * The cut comes last in reasonsOf, so the order of its list decides what survives.
 */
const MOST_REASONS = 3

interface Family {
  child: Person
  place: Place
  /** The one who consented comes first. */
  parents: string[]
}

/**
 * Gives distance as a band, so that a card carries no kilometres. The same neighbourhood wins
 * before anything is measured. The limits belong to the band above: 2.9 km is under_3km, 3 km is
 * under_8km and 8 km is same_city.
 */
function bandOf(one: Place, other: Place): string {
  if (one.neighbourhoodKey === other.neighbourhoodKey) return 'same_neighbourhood'
  const km = kmBetween(one, other)
  if (km < 3) return 'under_3km'
  return km < 8 ? 'under_8km' : 'same_city'
}

/**
 * Reads a link from one child's side. A declined link counts as none, so a card does not show the
 * refusal and both sides may ask again.
 */
function stateOf(link: Link | undefined, ownId: string): string {
  if (!link || link.status === 'declined') return 'none'
  if (link.status === 'accepted') return 'connected'
  return link.fromId === ownId ? 'requested' : 'incoming'
}

/** Opting in, finding families nearby, and connecting with them. */
export function createFamilies(ground: Ground) {
  const { db, accounts } = ground
  const store = createLumethStore(ground)
  const places = createPlaces(ground)
  const profiles = createProfiles(ground)
  const hosts = createHosts(ground)

  /** The age is never missing: no child is entered without a birthday. */
  function optInOf(child: Person) {
    const consent = store.consentOf(child.id)
    const known = {
      talks_understands: profiles.talksOf(child) || profiles.hasItems(child, 'talks_understands'),
      bothers: profiles.hasItems(child, 'bothers'),
      location: places.placeOf(child.id),
    }
    // A known fact gives an empty array, which flatMap drops; an unknown one gives its key. With
    // only the location lacking, missing is ['location'] and listed is false, while enabled can
    // still be true.
    const missing = Object.entries(known).flatMap(([fact, isKnown]) => (isKnown ? [] : fact))
    const enabled = consent !== undefined
    return { enabled, consentAt: consent?.at ?? null, listed: enabled && !missing.length, missing }
  }

  // Opting in twice keeps the first consent with its uid and time, which listedFamily needs to put
  // that parent first.
  function optIn(personId: string, uid: string): void {
    if (!store.consentOf(personId)) db.put('peerConsents', { personId, uid, at: store.instant() })
  }

  // The consent goes whichever parent gave it, and the links stay in the table. As othersOf and
  // optedInChild both look for a consent, the child can at once neither be found nor act.
  function optOut(personId: string): void {
    db.run('DELETE FROM peerConsents WHERE personId = ?', personId)
    places.forget(personId)
  }

  function listedFamily(child: Person): Family | undefined {
    const place = places.placeOf(child.id)
    if (!place || !optInOf(child).listed) return undefined
    const first = store.consentOf(child.id)?.uid
    const parents = store.guardiansOf(child.id)
    // Each comparison counts as 1 or 0, which moves the one who consented to the front and leaves
    // the rest in order: [a, b] with the consent of b becomes [b, a]. If that uid is no longer
    // among the guardians, nothing moves.
    return { child, place, parents: parents.sort((a, b) => +(b === first) - +(a === first)) }
  }

  // A user without a child and one whose child has no consent get the same 403.
  function optedInChild(uid: string): Person {
    const child = store.childOf(uid)
    if (child && store.consentOf(child.id)) return child
    throw new Refusal(403, 'This family has not opted in', { code: 'lumeth_not_enabled' })
  }

  function ownFamily(uid: string): Family {
    const family = listedFamily(optedInChild(uid))
    if (!family) throw conflict('lumeth_not_listed', 'The profile still lacks something')
    return family
  }

  // The one gate to other families: nearby and ask both use it, so who is filtered out here can be
  // neither seen nor asked. It checks the listing of each child with a consent in code, so its
  // cost grows with their number.
  const othersOf = (own: Family) =>
    db
      .all<Person>('SELECT persons.* FROM persons JOIN peerConsents ON personId = id')
      .filter(({ id }) => id !== own.child.id)
      .flatMap((child) => listedFamily(child) ?? [])
      .filter(({ parents }) => parents.length > 0 && !store.isBlocked(own.parents, parents))

  // Age band comes first, then speech, then shared answers in the order of the own profile. When
  // the first two both match, only one shared answer still fits under the limit of three. The Set
  // drops an answer chosen in more than one place before the cut, so it cannot use up two slots.
  function reasonsOf(own: Person, other: Person): string[] {
    const talks = profiles.talksOf(own)
    const theirs = profiles.choicesOf(other, OPEN_SECTIONS)
    const shared = profiles
      .choicesOf(own, OPEN_SECTIONS)
      .filter((key) => theirs.includes(key) && !NO_REASON.test(key))
    return [
      ...(profiles.ageBandOf(own) === profiles.ageBandOf(other) ? ['same_age_band'] : []),
      ...(talks && talks === profiles.talksOf(other) ? [`both_${talks}`] : []),
      ...new Set(shared.map((key) => `both_${key}`)),
    ]
      .slice(0, MOST_REASONS)
      .map((reason) => `lumeth.reason.${reason}`)
  }

  function cardOf(own: Family, { child, place, parents }: Family) {
    // A parent with a badge speaks for the family, even if the other one consented; otherwise it
    // is the first parent. othersOf lets no family without parents through, so the empty fallback
    // only satisfies the type.
    const parentUid = parents.find(hosts.badgeOf) ?? parents[0] ?? ''
    const link = store.linkBetween(own.child.id, child.id)
    const connection = stateOf(link, own.child.id)
    return {
      personId: child.id,
      parentUid,
      parentName: store.nameOf(parentUid),
      parentAvatarRef: accounts.find(parentUid)?.avatarUrl ?? null,
      distanceBand: bandOf(own.place, place),
      ageBand: profiles.ageBandOf(child),
      sex: child.sex,
      reasons: reasonsOf(own.child, child),
      host: hosts.badgeOf(parentUid),
      connection,
      connectionId: connection === 'none' ? null : link?.id,
    }
  }

  function nearby(own: Family, hostsOnly: boolean) {
    const kmTo = ({ place }: Family) => kmBetween(own.place, place)
    const others = othersOf(own).sort((a, b) => kmTo(a) - kmTo(b))
    // Counts families before hostsOnly is applied, so three families at 5 km keep the radius at 8
    // km even when none of them is a host.
    const widened = others.filter((other) => kmTo(other) < RADIUS_KM).length < FEWEST_FAMILIES
    const radiusKm = widened ? WIDENED_KM : RADIUS_KM
    const cards = others.flatMap((other) => {
      const card = cardOf(own, other)
      // Clients name a connection by its card, however far away the family lives.
      const isShown = kmTo(other) < radiusKm || card.connection !== 'none'
      return isShown && (card.host || !hostsOnly) ? card : []
    })
    return { radiusKm, widened, cards }
  }

  /** Two families have one link at most. */
  function link(fromId: string, toId: string, status: Link['status'], at = store.instant()) {
    // Taking over the id of a link in either direction is what keeps a pair to one row. Callers
    // that answer a link pass its old time, as the default would date it anew.
    const id = store.linkBetween(fromId, toId)?.id ?? ground.random.id()
    db.put('peerLinks', { id, fromId, toId, status, at })
    return { id, status }
  }

  function ask(own: Family, personId: string) {
    // Distance plays no part here: a listed family outside the radius can be asked too. An
    // unknown, blocked or unlisted child gets the same refusal.
    if (!othersOf(own).some(({ child }) => child.id === personId)) throw unavailable()
    const before = store.linkBetween(own.child.id, personId)
    if (!before || before.status === 'declined') return link(own.child.id, personId, 'requested')
    // Both have asked, so both agree.
    const status = before.fromId === personId ? 'accepted' : before.status
    // Direction and time stay those of the first request. If A has asked, A asking again leaves it
    // requested, while B asking makes it accepted with A still as fromId. An accepted link stays
    // accepted.
    return link(before.fromId, before.toId, status, before.at)
  }

  const linksOf = (personId: string) =>
    db.all<Link>('SELECT * FROM peerLinks WHERE ? IN (fromId, toId) ORDER BY at DESC', personId)

  const optInPath = '/v1/persons/:id/lumeth'
  const connections = '/v1/lumeth/connections'
  const routes = [
    route('GET', optInPath, BY_ID, ({ caller, params }) =>
      optInOf(store.ownChild(caller, params.id)),
    ),

    route('PUT', optInPath, { ...BY_ID, body: { enabled: flag } }, ({ caller, params, body }) => {
      const child = store.ownChild(caller, params.id)
      if (body.enabled) optIn(child.id, caller.uid)
      else optOut(child.id)
      return optInOf(child)
    }),

    route(
      'GET',
      '/v1/lumeth/nearby',
      { bearer: true, query: { hostsOnly: oneOf('true', 'false') } },
      ({ caller, query }) => nearby(ownFamily(caller.uid), query.hostsOnly === 'true'),
    ),

    route('GET', connections, { bearer: true }, ({ caller }) => {
      const own = optedInChild(caller.uid).id
      return linksOf(own).map(({ fromId, toId, ...same }) => ({
        ...same,
        personId: fromId === own ? toId : fromId,
        direction: fromId === own ? 'outgoing' : 'incoming',
      }))
    }),

    route('POST', connections, { bearer: true, body: { personId: text() } }, ({ caller, body }) =>
      ask(ownFamily(caller.uid), body.personId),
    ),

    route('POST', `${connections}/:act`, byIdAndVerb('accept', 'decline'), ({ caller, params }) => {
      const [id, verb] = params.act
      const own = optedInChild(caller.uid).id
      // Only the side that was asked finds the link; the one who asked gets the same answer as for
      // an unknown id.
      const found = linksOf(own).find((one) => one.id === id && one.toId === own)
      if (!found) throw unavailable()
      if (found.status !== 'requested') throw conflict('already_answered', 'It has its answer')
      return link(found.fromId, own, verb === 'accept' ? 'accepted' : 'declined', found.at)
    }),

    route('GET', '/v1/lumeth/persons/:id/shared-profile', BY_ID, ({ caller, params }) => {
      if (!store.isConnected(caller.uid, params.id)) throw unavailable('not_connected')
      return profiles.share(store.child(params.id), OPEN_SECTIONS)
    }),
  ]

  return { routes, optInOf, optedInChild, optIn, optOut, link }
}
