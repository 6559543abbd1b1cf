import type { ComponentType } from 'react'
import { Navigate, useParams } from 'react-router'
import { useIsFamilyToken } from '#core/session/page-session.ts'
import { openingAs } from '#lib/app-path.ts'
import { isPathSegment, pathSegment } from '#lib/path-segment.ts'
import { AuthStateGate } from '#shell/guards/AuthStateGate.tsx'

/** A shared link to a room: whoever is signed in goes straight in, also from a therapist's home, which has none. */
export function RoomShareRoute({ Landing }: { Landing: ComponentType<{ roomId: string }> }) {
  const { roomId = '' } = useParams()
  const isFamily = useIsFamilyToken()
  const address = isPathSegment(roomId) ? `/rooms/${pathSegment(roomId)}` : '/rooms'
  return (
    <AuthStateGate>
      {(isAuthenticated) =>
        isAuthenticated ? (
          <Navigate to={isFamily ? address : openingAs('family', address)} replace />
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
