import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import type { CareConnection } from '../api/records.ts'
import { clientsRead, endedRead, FRESH_MS } from './reads.ts'
import { isChildKey, resolveAssistantThreadKey, type ThreadSubject } from './threads.ts'

type Finding =
  | { status: 'loading' | 'failed' | 'unknown'; subject?: undefined }
  | { status: 'found'; subject: ThreadSubject }

/**
 * Whom the key in the address stands for; a component that calls it is made anew for each key. The
 * list of clients is read for each, since a family may have connected or ended the access meanwhile.
 */
export function useThreadSubject(key: string) {
  const clients = useQuery({ ...clientsRead, staleTime: 0 })
  const current = clients.data && resolveAssistantThreadKey(key, clients.data, [])
  // The address may name a client by the profile, to which nothing leads once the access has ended.
  const [known, setKnown] = useState<ThreadSubject | null>(null)
  if (current && current.clientRef !== known?.clientRef) setKnown(current)
  const childKey = known?.clientRef ?? (isChildKey(key) ? key : null)
  // Once the list has answered, this holds through a failed read, which must not take a conversation away.
  const isNoClient = useWasRead(clients) && !current
  const mayBeFormer = isNoClient && childKey !== null
  const formerAmong = (connections: readonly CareConnection[] = []) =>
    childKey === null ? null : resolveAssistantThreadKey(childKey, [], connections)
  const ended = useQuery({
    ...endedRead,
    enabled: mayBeFormer,
    staleTime: ({ state }) => (formerAmong(state.data) ? FRESH_MS : 0),
  })
  const wasEndedRead = useWasRead(ended)
  const subject =
    current || (mayBeFormer && (formerAmong(ended.data) ?? (wasEndedRead ? null : known)))
  const needed = mayBeFormer ? [clients, ended] : [clients]

  function find(): Finding {
    if (subject) return { status: 'found', subject }
    if (needed.some((read) => read.isError && !read.isFetching)) return { status: 'failed' }
    return { status: isNoClient && (wasEndedRead || !mayBeFormer) ? 'unknown' : 'loading' }
  }
  function retry(): void {
    for (const read of needed) void read.refetch()
  }
  return { ...find(), clients: clients.data, retry }
}

/** Whether an answer has come since the component was made. */
function useWasRead({ dataUpdatedAt }: { dataUpdatedAt: number }): boolean {
  const [atFirst] = useState(dataUpdatedAt)
  return dataUpdatedAt !== atFirst
}
