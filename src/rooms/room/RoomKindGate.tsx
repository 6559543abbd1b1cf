import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { Navigate, useParams } from 'react-router'
import { ScreenShape } from '#ui/screen/LazyScreen.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { useHasBeen } from '#ui/use-has-been.ts'
import { ROOMS_QUERY_KEYS } from '../api/keys.ts'
import { isRefusal } from '../api/requests.ts'
import { roomsApi } from '../api/rooms-api.ts'
import { roomPaths } from '../rules/addresses.ts'

interface RoomKindGateProps {
  /** Another reading that may know the room: no failure is told before it has ended, and both are tried again. */
  beside?: { isFetching: boolean; refetch(): unknown }
  children: ReactNode
}

/**
 * Leads on to a community's room, and lets any other be drawn. Notices and notifications give all of them one
 * address and do not say which kind it is: only the rooms service knows its own.
 */
export function RoomKindGate({ beside, children }: RoomKindGateProps) {
  const { roomId = '' } = useParams()
  const { data, error, isFetching, refetch } = useQuery({
    queryKey: ROOMS_QUERY_KEYS.preview(roomId),
    queryFn: () => roomsApi.preview(roomId),
    retry: (failures, failure) => failures < 1 && !isRefusal(failure),
  })
  // What stands there stays while the room is asked about again.
  const isOfOtherKind = useHasBeen(isRefusal(error))
  if (isOfOtherKind) return children
  if (data) return <Navigate to={roomPaths.room(roomId)} replace />
  if (isFetching || beside?.isFetching) return <ScreenShape />
  const retry = () => void Promise.all([refetch(), beside?.refetch()])
  return <LoadFailedPanel onRetry={retry} />
}
