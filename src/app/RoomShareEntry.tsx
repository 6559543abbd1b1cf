import { Navigate, useParams } from 'react-router'
import { AuthStateGate } from '#shell/guards/AuthStateGate.tsx'
import { screens } from './screens.ts'

/** A shared link to a room: whoever is signed in goes straight in. */
export function RoomShareEntry() {
  const { roomId = '' } = useParams()
  return (
    <AuthStateGate>
      {(isAuthenticated) =>
        isAuthenticated ? (
          <Navigate to={`/rooms/${encodeURIComponent(roomId)}`} replace />
        ) : (
          <screens.RoomShareLanding roomId={roomId} />
        )
      }
    </AuthStateGate>
  )
}
