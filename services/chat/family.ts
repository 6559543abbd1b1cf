import { oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, type Route, route } from '../ground/router.ts'
import { ASSISTANT_UID, isBlockBetween, personOf } from '../people/service.ts'
import type { Messages } from './messages.ts'
import { type ChatStore, directId, refused } from './store.ts'
import { instant } from './wire.ts'

/** So few that the seeded people are enough to reach it. */
const MOST_MEMBERS = 5
const DAY_MS = 24 * 60 * 60 * 1000
const INVITATION_MS = 14 * DAY_MS
/** Whoever said no is left in peace for so long. */
const COOLDOWN_MS = 7 * DAY_MS

export const familySchema = `
  CREATE TABLE familyMembers (
    id TEXT PRIMARY KEY, ownerUid TEXT, uid TEXT, label TEXT, relation TEXT, createdAt INTEGER,
    acceptedAt INTEGER, declinedAt INTEGER, removedAt INTEGER
  ) STRICT;
`

/** An invitation until it is accepted, and a member from then on. */
interface FamilyMember {
  id: string
  ownerUid: string
  uid: string
  label: string
  relation: string | null
  createdAt: number
  acceptedAt: number | null
  declinedAt: number | null
  removedAt: number | null
}

const label = text(/^\S(.{0,38}\S)?$/s, 'must have 1 to 40 characters without blanks around them')

/** For whom the assistant carries messages. Invitations are cards in the conversation with it. */
export function createFamily(ground: Ground, store: ChatStore, messages: Messages): Route[] {
  const { db, clock, random } = ground
  const base = '/chat-v2/family-members'

  function statusOf({ createdAt, acceptedAt, declinedAt, removedAt }: FamilyMember) {
    if (declinedAt !== null || removedAt !== null) return 'removed'
    if (acceptedAt !== null) return 'active'
    return createdAt + INVITATION_MS > clock.now() ? 'invited' : 'removed'
  }

  function describe(member: FamilyMember) {
    const { id, uid, acceptedAt, createdAt } = member
    const person = personOf(ground, uid)
    return {
      memberId: id,
      uid,
      label: member.label,
      relation: member.relation,
      displayName: person?.displayName,
      username: person?.username,
      status: statusOf(member),
      createdAt: instant(createdAt),
      acceptedAt: instant(acceptedAt),
    }
  }

  const invitationsOf = (uid: string) =>
    db
      .all<FamilyMember>('SELECT * FROM familyMembers WHERE uid = ?', uid)
      .filter((member) => statusOf(member) === 'invited')

  /** Also those who are members no more. */
  const everAddedBy = (uid: string) =>
    db.all<FamilyMember>('SELECT * FROM familyMembers WHERE ownerUid = ? ORDER BY createdAt', uid)

  const membersOf = (uid: string) =>
    everAddedBy(uid).filter((member) => statusOf(member) !== 'removed')

  function one(found: FamilyMember | undefined): FamilyMember {
    if (!found) throw new Refusal(404, 'There is nothing of this id', { code: 'NOT_FOUND' })
    return found
  }

  function sendCard(invitation: FamilyMember, from: string, to: string, state: string): void {
    const conversationId = directId(to, ASSISTANT_UID)
    store.open(conversationId, to)
    const card = {
      kind: 'family_invite',
      invitation_id: invitation.id,
      from_uid: from,
      from_name: personOf(ground, from)?.displayName,
      state,
    }
    messages.write({
      id: `fam-inv-${random.id()}`,
      conversationId,
      senderId: ASSISTANT_UID,
      type: 'family_invite',
      body: JSON.stringify(card),
    })
  }

  return [
    route('GET', base, { bearer: true }, ({ caller }) => ({
      members: everAddedBy(caller.uid).map(describe),
      invitations: invitationsOf(caller.uid).map(({ id, ownerUid, createdAt }) => {
        const person = personOf(ground, ownerUid)
        return {
          invitationId: id,
          fromUid: ownerUid,
          fromDisplayName: person?.displayName,
          fromUsername: person?.username,
          createdAt: instant(createdAt),
          expiresAt: instant(createdAt + INVITATION_MS),
        }
      }),
    })),

    route(
      'POST',
      base,
      {
        bearer: true,
        body: {
          uid: text(),
          label,
          relation: optional(oneOf('mother', 'father', 'grandparent', 'sibling', 'carer', 'other')),
        },
      },
      ({ caller, body }) => {
        const members = membersOf(caller.uid)
        if (!ground.accounts.find(body.uid)) {
          throw new Refusal(404, 'Nobody has this id', { code: 'ACCOUNT_NOT_FOUND' })
        }
        if (body.uid === caller.uid) throw refused('VALIDATION', 'This is the caller')
        if (members.some(({ uid }) => uid === body.uid)) {
          throw refused('ALREADY_MEMBER', 'This person was added before')
        }
        if (members.length >= MOST_MEMBERS) throw refused('LIMIT_REACHED', 'There are enough')
        if (isBlockBetween(ground, caller.uid, body.uid)) {
          throw refused('BLOCKED', 'One has blocked the other')
        }
        const before = everAddedBy(caller.uid).find(({ uid }) => uid === body.uid)
        const waitMs = before?.declinedAt ? before.declinedAt + COOLDOWN_MS - clock.now() : 0
        if (waitMs > 0) {
          throw new Refusal(429, 'This person has declined', {
            code: 'COOLDOWN',
            retryAfterSeconds: Math.ceil(waitMs / 1000),
          })
        }
        if (before) db.run('DELETE FROM familyMembers WHERE id = ?', before.id)
        const member: FamilyMember = {
          id: random.id(),
          ownerUid: caller.uid,
          uid: body.uid,
          label: body.label,
          relation: body.relation ?? null,
          createdAt: clock.now(),
          acceptedAt: null,
          declinedAt: null,
          removedAt: null,
        }
        db.put('familyMembers', { ...member })
        sendCard(member, caller.uid, body.uid, 'pending')
        return { member: describe(member) }
      },
    ),

    route(
      'POST',
      `${base}/invitations/:answer`,
      { bearer: true, params: { answer: text(/^.+:(accept|decline)$/, 'must end in an answer') } },
      ({ caller, params }) => {
        const [id, answer] = params.answer.split(':')
        const invitation = one(invitationsOf(caller.uid).find((each) => each.id === id))
        if (answer === 'decline') {
          db.put('familyMembers', { ...invitation, declinedAt: clock.now() })
          return {}
        }
        const member = { ...invitation, acceptedAt: clock.now() }
        db.put('familyMembers', member)
        sendCard(invitation, caller.uid, invitation.ownerUid, 'accepted')
        return { member: describe(member) }
      },
    ),

    route(
      'PATCH',
      `${base}/:id`,
      { bearer: true, params: { id: text() }, body: { label } },
      ({ caller, params, body }) => {
        const before = one(membersOf(caller.uid).find(({ id }) => id === params.id))
        const member = { ...before, ...body }
        db.put('familyMembers', member)
        return { member: describe(member) }
      },
    ),

    route(
      'DELETE',
      `${base}/:id`,
      { bearer: true, params: { id: text() } },
      ({ caller, params }) => {
        const member = one(membersOf(caller.uid).find(({ id }) => id === params.id))
        db.put('familyMembers', { ...member, removedAt: clock.now() })
      },
    ),
  ]
}
