import { bareSpelling, plainSpelling } from '#lib/text-search.ts'

/** Somebody whose name can be called in a message. */
export interface MentionMember {
  userId: string
  name?: string | null
  username?: string | null
  /** The person's role in a room. */
  role?: string | null
}

export interface MentionPiece {
  text: string
  member?: MentionMember
  /** Written like a mention, but nobody is called that. */
  unresolved?: true
}

export interface MentionQuery {
  query: string
  /** Where its at sign stands. */
  start: number
}

const MOST_CANDIDATES = 8

/** Persian names hold half-spaces, vowel signs and unseen marks. Older engines cannot look behind a match. */
const MENTION = /(^|[\s([{«"'])(@[\p{L}\p{M}\p{N}\u200b-\u200f._-]+)/gu
const MAY_STAND_BEFORE = /[\s([{«"']/

const inPersianOrder = new Intl.Collator('fa')

/** Two words and the same words written together are one name, with half-spaces or without. */
function normaliseMentionKey(text: string | null | undefined, spell = plainSpelling): string {
  return spell(text ?? '').replace(/\s+/g, '')
}

const firstWord = (name: string | null | undefined) => name?.trim().split(/\s+/)[0] ?? ''

const keysOf = ({ name, username, userId }: MentionMember, spell = plainSpelling) =>
  [name, firstWord(name), username, userId].map((key) => normaliseMentionKey(key, spell))

/** Who answers to which name, found once for each list of members: a text can hold thousands of at signs. */
const indexes = new WeakMap<readonly MentionMember[], ReadonlyMap<string, MentionMember>>()

function indexOf(members: readonly MentionMember[]): ReadonlyMap<string, MentionMember> {
  const known = indexes.get(members)
  if (known) return known
  const index = new Map<string, MentionMember>()
  // Who is spelt just so comes before whoever is only alike.
  for (const spell of [bareSpelling, plainSpelling]) {
    for (const member of members) {
      for (const key of keysOf(member, spell)) if (key && !index.has(key)) index.set(key, member)
    }
  }
  indexes.set(members, index)
  return index
}

/** A text in pieces, with the mentions in it. Joined, they are the text again. */
export function splitMentions(text: string, members: readonly MentionMember[]): MentionPiece[] {
  if (!text.includes('@')) return [{ text }]
  const index = indexOf(members)
  const pieces: MentionPiece[] = []
  let done = 0
  for (const { 1: before = '', 2: token = '', index: at } of text.matchAll(MENTION)) {
    const start = at + before.length
    if (start > done) pieces.push({ text: text.slice(done, start) })
    const name = token.slice(1)
    const member = index.get(bareSpelling(name)) ?? index.get(plainSpelling(name))
    pieces.push(member ? { text: token, member } : { text: token, unresolved: true })
    done = start + token.length
  }
  if (done < text.length) pieces.push({ text: text.slice(done) })
  return pieces
}

export function mentionLabel({ text, member }: MentionPiece): string {
  const name = member?.name?.trim()
  return name ? `@${name}` : text
}

function scoreOf({ name, username }: MentionMember, wanted: string): number {
  const [fullName, handle] = [normaliseMentionKey(name), normaliseMentionKey(username)]
  if (!wanted) return 2
  if (fullName.startsWith(wanted)) return 4
  if (handle.startsWith(wanted)) return 3
  if (fullName.includes(wanted)) return 2
  return handle.includes(wanted) ? 1 : 0
}

/** Whom to offer for what has been typed, best first. */
export function mentionCandidates(
  members: readonly MentionMember[],
  query: string,
  limit = MOST_CANDIDATES,
): MentionMember[] {
  const wanted = normaliseMentionKey(query)
  return members
    .map((member) => ({ member, score: scoreOf(member, wanted) }))
    .filter(({ score }) => score > 0)
    .sort(
      (a, b) =>
        b.score - a.score || inPersianOrder.compare(a.member.name ?? '', b.member.name ?? ''),
    )
    .slice(0, limit)
    .map(({ member }) => member)
}

/** The mention that is being typed, if the caret stands in one. */
export function findMentionQuery(text: string, caret: number): MentionQuery | null {
  const typed = text.slice(0, caret)
  const start = typed.lastIndexOf('@')
  if (start < 0) return null
  if (start > 0 && !MAY_STAND_BEFORE.test(typed.charAt(start - 1))) return null
  const query = typed.slice(start + 1)
  return /\s/.test(query) ? null : { query, start }
}

/** What is written for somebody: the first name, or all of it where another member answers to that. */
function mentionHandle(member: MentionMember, members: readonly MentionMember[]): string {
  const first = firstWord(member.name)
  if (!first) return (member.username || member.userId).trim()
  const key = normaliseMentionKey(first)
  const isShared = members.some(
    (other) => other.userId !== member.userId && keysOf(other).includes(key),
  )
  return isShared ? (member.name ?? '').replace(/\s+/g, '') : first
}

/** Completes what is being typed. `members` are all who could be meant. */
export function insertMention(
  text: string,
  { query, start }: MentionQuery,
  member: MentionMember,
  members: readonly MentionMember[] = [],
): { text: string; caret: number } {
  const before = `${text.slice(0, start)}@${mentionHandle(member, members)} `
  return { text: before + text.slice(start + 1 + query.length), caret: before.length }
}
