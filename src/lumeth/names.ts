import { useEffect } from 'react'
import { create } from 'zustand'
import { contactDisplayName, rememberContact } from '#core/people/contact-names.ts'
import { displayNameFor, unknownPersonLabel } from '#core/people/display-name.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { peopleDirectory } from '#realtime/people/people-directory.ts'

type UserId = string | null | undefined

/** A long list must leave connections free for the tap that follows it. */
const PARALLEL_LOOKUPS = 4

const ACCOUNT_ID = /^(fam|qbot|fbot)_[a-z0-9]+$/i

/** The names of families by user id; null for whoever was looked up in vain. */
const useNames = create<{ names: ReadonlyMap<string, string | null> }>(() => ({ names: new Map() }))
const running = new Map<string, Promise<string | null>>()
let lanes: Promise<unknown>[] = []
let epoch = 0

// The next person on this phone must not learn which families the last one has met.
useAuthStore.subscribe((now, before) => {
  if (now.userId === before.userId) return
  epoch++
  running.clear()
  lanes = []
  useNames.setState({ names: new Map() })
})

function keep(userId: string, name: string | null): void {
  const { names } = useNames.getState()
  if (names.get(userId) !== name) useNames.setState({ names: new Map(names).set(userId, name) })
}

function cleaned(userId: string, name: string | null | undefined): string | null {
  if (!name?.trim()) return null
  const shown = displayNameFor({ name, userId })
  return shown === unknownPersonLabel() ? null : shown
}

/** A username is no way to call a family. */
function contactName(userId: string): string | null {
  const name = cleaned(userId, contactDisplayName(userId))
  return name?.startsWith('@') ? null : name
}

async function lookUpName(
  userId: string,
  turn: Promise<unknown> | undefined,
): Promise<string | null> {
  const own = epoch
  await turn
  const person = own === epoch ? await peopleDirectory.lookup(userId) : null
  if (own !== epoch) return null
  const name = person && cleaned(person.uid, person.displayName)
  if (person && name) rememberContact(person.uid, { username: person.username, displayName: name })
  running.delete(userId)
  // A name that was handed in meanwhile is better than none.
  const best = name ?? useNames.getState().names.get(userId) ?? null
  keep(userId, best)
  return best
}

/** Asks the service at most once for each family. */
export async function resolveDisplayName(userId: UserId): Promise<string | null> {
  if (!userId) return null
  const known = useNames.getState().names.get(userId)
  if (known !== undefined) return known
  const contact = contactName(userId)
  if (contact) {
    keep(userId, contact)
    return contact
  }
  let lookup = running.get(userId)
  if (!lookup) {
    lookup = lookUpName(userId, lanes.length < PARALLEL_LOOKUPS ? undefined : lanes.shift())
    lanes.push(lookup)
    running.set(userId, lookup)
  }
  return lookup
}

export function rememberLumethName(userId: UserId, name: string | null | undefined): void {
  const shown = userId && cleaned(userId, name)
  if (shown) keep(userId, shown)
}

/** The best name known now; a better one redraws only those who show this family. */
export function useDisplayName(userId: UserId): string | null {
  const name = useNames(({ names }) => (userId ? names.get(userId) : null))
  useEffect(() => {
    void resolveDisplayName(userId)
  }, [userId])
  return name ?? (userId ? contactName(userId) : null)
}

/** The name in a record, unless the service had none and put the account's id there. */
export function partyName(
  userId: UserId,
  name: string | null | undefined,
  fallback: string,
): string {
  const shown = name?.trim()
  return shown && shown !== userId && !ACCOUNT_ID.test(shown) ? shown : fallback
}

/** What another family is called: the directory knows better than the record. */
export function usePartyName(
  userId: UserId,
  name: string | null | undefined,
  fallback: string,
): string {
  return useDisplayName(userId) ?? partyName(userId, name, fallback)
}
