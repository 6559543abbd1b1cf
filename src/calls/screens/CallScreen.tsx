import type { ActiveCallSession } from '#core/records/call.ts'
import { isGroupCall } from '../records.ts'
import { DirectCallScreen } from './DirectCallScreen.tsx'
import { GroupCallScreen } from './GroupCallScreen.tsx'

export function CallScreen({ session }: { session: ActiveCallSession }) {
  const Screen = isGroupCall(session.call) ? GroupCallScreen : DirectCallScreen
  return <Screen session={session} />
}
