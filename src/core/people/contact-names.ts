import { deviceStorage, readStoredRecord } from '../page/storage.ts'
import { onSignOut } from '../session/on-sign-out.ts'
import { useAuthStore } from '../session/page-session.ts'
import { isSessionOfDevice } from '../session/same-person.ts'

/** Goes with the session, together with the other stored values of the signed-in person. */
const STORAGE_KEY = 'quorel_contact_names_v1'

interface ContactNames {
  username?: string
  displayName?: string
}

/** What the signed-in person's contacts are called, by user id; null until somebody asks. */
let names: Map<string, ContactNames> | null = null
let isSaving = false

onSignOut('stores', () => {
  names = null
})

function contacts(): Map<string, ContactNames> {
  // Nobody's contacts: an answer that comes after the sign-out must not start the cache again.
  if (!useAuthStore.getState().token) return new Map()
  names ??= new Map(
    Object.entries(readStoredRecord(deviceStorage, STORAGE_KEY) ?? {}) as [string, ContactNames][],
  )
  return names
}

function save(): void {
  isSaving = false
  if (!names || !isSessionOfDevice()) return
  deviceStorage.write(STORAGE_KEY, JSON.stringify(Object.fromEntries(names)))
}

/** Keeps what a person is called; an empty name leaves the known one. */
export function rememberContact(
  userId: string,
  { username, displayName }: { username?: string | null; displayName?: string | null },
): void {
  if (!userId) return
  const all = contacts()
  const known = all.get(userId)
  const now = {
    username: username || known?.username,
    displayName: displayName || known?.displayName,
  }
  if (known?.username === now.username && known?.displayName === now.displayName) return
  all.set(userId, now)
  // A whole group is remembered at once, and every write holds all names.
  if (isSaving) return
  isSaving = true
  queueMicrotask(save)
}

export function contactUsername(userId: string | null | undefined): string | undefined {
  return userId ? contacts().get(userId)?.username : undefined
}

export function contactDisplayName(userId: string | null | undefined): string | undefined {
  const contact = userId ? contacts().get(userId) : undefined
  return contact?.displayName || (contact?.username && `@${contact.username}`) || undefined
}
