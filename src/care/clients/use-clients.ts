import { useEffect, useMemo, useState } from 'react'
import { samePersonCheck } from '#core/session/same-person.ts'
import { matchesNameQuery } from '#lib/name-match.ts'
import { useGrowthLoader } from '#skills/growth/loader.ts'
import type { LoadState } from '#ui/screen/use-loader.ts'
import { useLatest } from '#ui/use-latest.ts'
import { practitionerCareApi } from '../api/clients.ts'
import { practitionerAssistantApi } from '../assistant/api.ts'
import type { ClientDetails } from './activity.ts'
import { discardFormerDrafts, listPractitionerClients } from './clients.ts'
import { loadAllClientDetails } from './details.ts'
import {
  type ClientSortOrder,
  chatTimes,
  connectionTimes,
  formerClients,
  sortClients,
} from './order.ts'

type DetailsById = ReadonlyMap<string, ClientDetails>

const NONE: never[] = []

const listedIn = <Item>(state: LoadState<Item[]>): Item[] =>
  state.status === 'ready' ? state.data : NONE

/** Sending for the details and reading them would compete with the rows, and with the first search. */
function afterDrawing(work: () => void): void {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(work, { timeout: 500 })
  else setTimeout(work)
}

/** The client list as it is searched and ordered. A read that fails leaves what the last one brought. */
export function useClients(query: string, order: ClientSortOrder) {
  const list = useGrowthLoader(listPractitionerClients, [])
  const threadsRead = useGrowthLoader(practitionerAssistantApi.listThreads, [])
  const activeRead = useGrowthLoader(practitionerCareApi.activeConnections, [])
  const endedRead = useGrowthLoader(practitionerCareApi.endedConnections, [])
  const clients = listedIn(list.state)
  const threads = listedIn(threadsRead.state)
  const active = listedIn(activeRead.state)
  const ended = listedIn(endedRead.state)

  const [details, setDetails] = useState<DetailsById>(new Map())
  // Captions come one by one, their order only with the last: rows must not keep moving under a finger.
  const [orderedBy, setOrderedBy] = useState(details)

  const sorted = useMemo(() => {
    const recordedAt = new Map([...orderedBy].map(([id, { latest }]) => [id, latest?.at ?? null]))
    const index = { recordedAt, chatAt: chatTimes(threads), connectedAt: connectionTimes(active) }
    return sortClients(clients, order, index)
  }, [clients, order, orderedBy, threads, active])

  const shown = useMemo(
    () => sorted.filter(({ displayName }) => matchesNameQuery(query, displayName)),
    [sorted, query],
  )

  const former = useMemo(
    () =>
      formerClients(ended, clients).filter(({ childDisplayName }) =>
        matchesNameQuery(query, childDisplayName ?? ''),
      ),
    [ended, clients, query],
  )

  useEffect(() => {
    if (clients !== NONE) discardFormerDrafts(clients)
  }, [clients])

  const latest = useLatest({ shown, details })
  useEffect(() => {
    if (clients.length === 0) return
    let isNewest = true
    const isSamePerson = samePersonCheck()
    const isWanted = () => isNewest && isSamePerson()
    const ids = new Set(clients.map(({ id }) => id))
    const known = new Map([...latest.current.details].filter(([id]) => ids.has(id)))
    afterDrawing(async () => {
      await loadAllClientDetails(clients, {
        shown: () => latest.current.shown,
        isWanted,
        onDetails: (id, read) => setDetails(new Map(known.set(id, read))),
      })
      if (isWanted()) setOrderedBy(known)
    })
    return () => {
      isNewest = false
    }
  }, [clients, latest])

  return {
    state: list.state,
    shown,
    details,
    former,
    retry() {
      void list.reload({ quiet: list.state.status === 'ready' })
      for (const read of [threadsRead, activeRead, endedRead]) void read.reload({ quiet: true })
    },
  }
}
