import type { ComponentType } from 'react'
import { Navigate, useParams } from 'react-router'
import { isPathSegment, pathSegment } from '#lib/path-segment.ts'
import { AuthStateGate } from '#shell/guards/AuthStateGate.tsx'

/** A shared link to a room: whoever is signed in goes straight in. */
export function RoomShareRoute({ Landing }: { Landing: ComponentType<{ roomId: string }> }) {
  const { roomId = '' } = useParams()
  return (
    <AuthStateGate>
      {(isAuthenticated) =>
        isAuthenticated ? (
          <Navigate
            to={isPathSegment(roomId) ? `/rooms/${pathSegment(roomId)}` : '/rooms'}
            replace
          />
        ) : (
          <Landing roomId={roomId} />
        )
      }
    </AuthStateGate>
  )
}

type EventScreens = Record<'Landing' | 'Redirect', ComponentType<{ eventId: string }>>

export function EventShareRoute({ Landing, Redirect }: EventScreens) {
  const { eventId = '' } = useParams()
  return (
    <AuthStateGate>
      {(isAuthenticated) =>
        isAuthenticated ? <Redirect eventId={eventId} /> : <Landing eventId={eventId} />
      }
    </AuthStateGate>
  )
}
