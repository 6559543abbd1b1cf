import { bareSpelling, plainSpelling } from '#lib/text-search.ts'

export interface MentionMember {
  uid: string
  name?: string | null
}

const MOST_MENTIONS = 50
const MENTION = /@([\p{L}\p{M}\p{N}._-]+)/gu

/** What somebody is called by: the first name, or all of it written together. */
function callsOf(name: string) {
  const words = name.trim().split(/\s+/)
  return [words[0], words.join('')]
}

/** Who can be mentioned where, as far as a screen has told. */
export function createMentions() {
  const membersOf = new Map<string, readonly MentionMember[]>()

  /** The mentioned people's ids; nothing when there are none. */
  function resolveMentions(conversationId: string, text: string): string[] | undefined {
    const members = membersOf.get(conversationId) ?? []
    if (members.length === 0 || !text.includes('@')) return undefined
    const people = members.map(({ uid, name }) => ({
      uid,
      calls: callsOf(bareSpelling(name ?? '')),
      alike: callsOf(plainSpelling(name ?? '')),
    }))
    const mentioned = new Set<string>()
    for (const [, run = ''] of bareSpelling(text).matchAll(MENTION)) {
      // A full stop may belong to the name, or end the sentence.
      for (const token of new Set([run, run.replace(/[._-]+$/, '')])) {
        if (!token) continue
        const named = people.filter(({ calls }) => calls.includes(token))
        const plain = plainSpelling(token)
        const meant = named.length > 0 ? named : people.filter(({ alike }) => alike.includes(plain))
        for (const { uid } of meant) mentioned.add(uid)
      }
    }
    return mentioned.size > 0 ? [...mentioned].slice(0, MOST_MENTIONS) : undefined
  }

  return {
    registerMentionMembers(conversationId: string, members: readonly MentionMember[]): void {
      membersOf.set(conversationId, members)
    },
    clearMentionMembers(conversationId: string): void {
      membersOf.delete(conversationId)
    },
    resolveMentions,
    mentionsUser: (conversationId: string, text: string, userId: string | null | undefined) =>
      Boolean(userId && resolveMentions(conversationId, text)?.includes(userId)),
    clear: () => membersOf.clear(),
  }
}

export type Mentions = ReturnType<typeof createMentions>
