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
  /** Somebody else who may know the room has not answered yet: until then, no failure is told. */
  isAwaited?: boolean
  children: ReactNode
}

/**
 * Leads on to a community's room, and lets any other be drawn. Notices and notifications give all of them one
 * address and do not say which kind it is: only the rooms service knows its own.
 */
export function RoomKindGate({ isAwaited = false, children }: RoomKindGateProps) {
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
  if (isFetching || isAwaited) return <ScreenShape />
  return <LoadFailedPanel onRetry={() => void refetch()} />
}
