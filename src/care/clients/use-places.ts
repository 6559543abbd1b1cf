import { useEffect, useRef, useState } from 'react'
import { useNavigationType } from 'react-router'
import { createResumeRefresher } from '#core/cache/refresh-everything.ts'
import { isInSight, onSightChange } from '#core/lock/in-sight.ts'
import { deviceStorage } from '#core/page/storage.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { oneOf } from '#lib/readers.ts'
import type { SkillsProfile } from '#skills/api/records.ts'
import { useLatest } from '#ui/use-latest.ts'
import {
  CLIENT_SORT_ORDERS,
  type ClientActivityIndex,
  type ClientSortOrder,
  sortClients,
} from './order.ts'
import {
  inOrderOf,
  keepIds,
  keepPlaces,
  type PlacedClient,
  readKeptIds,
  sortKnown,
} from './places.ts'

const ORDER_KEY = 'quorel_practitioner_clients_sort'

/** How long the first opening after a sign-in may wait for what its order needs. */
const PATIENCE_MS = 2000

/** How long the clients' details, which come one by one, are gathered before they are sorted and kept. */
const KEEP_MS = 500

const storedOrder = () => oneOf(CLIENT_SORT_ORDERS, deviceStorage.read(ORDER_KEY)) ?? 'activity'

/** The clients' ids in the order in which the last showing was left. */
let left: readonly string[] | null = null
onSignOut('stores', () => {
  left = null
})

interface Opening {
  /** The answer that the rows show. */
  clients: readonly SkillsProfile[]
  rows: readonly PlacedClient[]
  /** Decided once, since the search field stands above the rows, and would move them. */
  canSearch: boolean
}

export interface KnownTimes extends ClientActivityIndex {
  /** Whether all is there that this order needs of a client. */
  knows(order: ClientSortOrder, id: string): boolean
}

/** A family that has just connected comes first, until what this order needs of it is read. */
export function arrange(
  clients: readonly SkillsProfile[],
  order: ClientSortOrder,
  times: KnownTimes,
) {
  const sorted = sortClients(clients, order, times)
  const keptIds = readKeptIds(order)
  if (!keptIds) return sorted
  // Connections may have been read before this one began.
  const lacks = ({ id, subjectRef }: SkillsProfile) =>
    !times.knows(order, id) ||
    (order === 'connected' && subjectRef !== null && !times.connectedAt.has(subjectRef))
  const unread = sorted.filter(lacks).map(({ id }) => id)
  const newcomers = unread.filter((id) => !keptIds.includes(id))
  return sortKnown(sorted, [...newcomers, ...keptIds], (id) => !unread.includes(id))
}

/** Calls `begin` on a return to a page that was long out of sight: no finger is on its way to a row then. */
export function useNewOpening(begin: () => void): void {
  const latest = useLatest(begin)
  useEffect(() => {
    const { pause, resume } = createResumeRefresher(() => latest.current())
    return onSightChange(() => (isInSight() ? resume() : pause()))
  }, [latest])
}

/**
 * Who stands where. Any row may have a finger on its way to it, and opens a child's file: from the first
 * drawing on nobody moves, unless somebody chooses an order. What is read meanwhile waits for the next
 * opening. That is every way to the list but a step back, which finds it as it was left; and also the
 * return to a page that was out of sight for long.
 */
export function useClientPlaces(clients: readonly SkillsProfile[], times: KnownTimes) {
  const isStepBack = useNavigationType() === 'POP'
  const [order, setOrder] = useState(storedOrder)
  const [leftIds, setLeftIds] = useState(isStepBack ? left : null)
  const [opening, setOpening] = useState<Opening | null>(null)
  const [isPatient, setPatient] = useState(true)

  const open = (rows: readonly SkillsProfile[]) =>
    setOpening({ clients, rows, canSearch: rows.length > 1 })

  if (clients.length === 0) {
    if (opening) setOpening(null)
  } else if (!opening) {
    const isSure = clients.length === 1 || clients.every(({ id }) => times.knows(order, id))
    if (leftIds) open(inOrderOf(leftIds, arrange(clients, order, times)))
    else if (isSure || !isPatient || readKeptIds(order)) open(arrange(clients, order, times))
  } else if (opening.clients !== clients) {
    setOpening({ ...opening, clients, rows: keepPlaces(opening.rows, clients) })
  }

  const isWaiting = clients.length > 0 && !opening
  useEffect(() => {
    if (!isWaiting) return undefined
    const timer = setTimeout(() => setPatient(false), PATIENCE_MS)
    return () => clearTimeout(timer)
  }, [isWaiting])

  useEffect(() => {
    if (!opening) return
    left = opening.rows.map(({ id }) => id)
    // Nobody waits twice, not even who leaves before all is read.
    if (!readKeptIds(order)) keepIds(order, opening.rows)
  }, [opening, order])

  const latest = useLatest({ clients, times })
  const isKeeping = useRef(false)
  // biome-ignore lint/correctness/useExhaustiveDependencies: whatever is new is to be kept.
  useEffect(() => {
    if (isKeeping.current) return
    isKeeping.current = true
    // The order is also kept for a list that is left meanwhile.
    setTimeout(() => {
      isKeeping.current = false
      const { clients, times } = latest.current
      for (const by of ['activity', 'connected'] as const) {
        if (clients.some(({ id }) => times.knows(by, id))) keepIds(by, arrange(clients, by, times))
      }
    }, KEEP_MS)
  }, [clients, times, latest])

  useNewOpening(() => {
    setLeftIds(null)
    setOpening(null)
  })

  return {
    order,
    opening,
    /** An order applies at once, also when it is the present one: for that, too, something newer may be known. */
    chooseOrder(chosen: ClientSortOrder) {
      deviceStorage.write(ORDER_KEY, chosen)
      setOrder(chosen)
      open(arrange(clients, chosen, times))
    },
  }
}
