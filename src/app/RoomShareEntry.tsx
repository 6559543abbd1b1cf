import { Navigate, useParams } from 'react-router'
import { isPathSegment, pathSegment } from '#lib/path-segment.ts'
import { AuthStateGate } from '#shell/guards/AuthStateGate.tsx'
import { screens } from './screens.ts'

/** A shared link to a room: whoever is signed in goes straight in. */
export function RoomShareEntry() {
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
          <screens.RoomShareLanding roomId={roomId} />
        )
      }
    </AuthStateGate>
  )
}
