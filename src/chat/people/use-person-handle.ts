import { useQuery } from '@tanstack/react-query'
import { contactUsername, rememberContact } from '#core/people/contact-names.ts'
import { peopleDirectory } from '#realtime/people/people-directory.ts'

const FRESH_MS = 600_000
const KEPT_MS = 3_600_000

async function readHandle(userId: string): Promise<string | null> {
  const person = await peopleDirectory.lookup(userId)
  if (!person?.username) return null
  rememberContact(userId, person)
  return person.username
}

/** A person's username, without the at sign; null while nobody knows it. */
export function usePersonHandle(userId: string | null | undefined): string | null {
  const known = contactUsername(userId)
  const { data } = useQuery({
    queryKey: ['people', 'identity', userId ?? ''],
    queryFn: () => readHandle(userId ?? ''),
    enabled: Boolean(userId) && !known,
    staleTime: FRESH_MS,
    gcTime: KEPT_MS,
  })
  return known ?? data ?? null
}
