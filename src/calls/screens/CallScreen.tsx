import { type ActiveCallSession, isGroupCall } from '#core/records/call.ts'
import { DirectCallScreen } from './DirectCallScreen.tsx'
import { GroupCallScreen } from './GroupCallScreen.tsx'

export function CallScreen({ session }: { session: ActiveCallSession }) {
  const Screen = isGroupCall(session.call) ? GroupCallScreen : DirectCallScreen
  return <Screen session={session} />
}
