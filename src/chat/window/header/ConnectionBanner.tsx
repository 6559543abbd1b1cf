import { CircleAlert } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { currentAccessToken } from '#core/session/page-session.ts'
import {
  chatV2Socket,
  conversationSocket,
  useChatConnectionStore,
  useChatV2SocketState,
} from '#realtime/sockets/page-sockets.ts'
import { Spinner } from '#ui/status/Spinner.tsx'
import { localizeDigits } from '#ui/time/format.ts'

/** A connection that is back by then was never missed; a strip that flashes only unsettles. */
const PATIENCE_MS = 1000

function connectAgain(): void {
  const token = currentAccessToken()
  if (token && !chatV2Socket.isConnected()) chatV2Socket.connect(token)
}

function connectRoomAgain(): void {
  if (!conversationSocket.isConnected()) conversationSocket.getSocket()?.connect()
}

/** Says that nothing new arrives for now: in the chat, or in a live room. */
export function ConnectionBanner({ source }: { source?: 'room' }) {
  return source === 'room' ? <RoomConnection /> : <ChatConnection />
}

function ChatConnection() {
  const { t } = useTranslation('chat')
  const state = useChatV2SocketState()
  if (state === 'connected') return null
  // While the page starts there is no socket yet.
  const isConnecting = state === 'connecting' || !chatV2Socket.getSocket()
  const progress = isConnecting ? t('shared.connection.connecting') : undefined
  return <MissingConnection progress={progress} onRetry={connectAgain} />
}

function RoomConnection() {
  const { t, i18n } = useTranslation('chat')
  const { connectionState, reconnectAttempt } = useChatConnectionStore()
  // The room can be reached, and its sound still cannot.
  const state = connectionState === 'connected' ? 'reconnecting' : connectionState
  const num = localizeDigits(reconnectAttempt, i18n.language)
  const progress =
    state === 'reconnecting' && reconnectAttempt > 0
      ? t('shared.connection.reconnectingAttempt', { num })
      : (state === 'connecting' || state === 'reconnecting') && t(`shared.connection.${state}`)
  return <MissingConnection progress={progress || undefined} onRetry={connectRoomAgain} />
}

/** Says that there is no connection, and how far a new one is; without `progress` it is lost. */
function MissingConnection({ progress, onRetry }: { progress?: string; onRetry(): void }) {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  const [isMissed, setMissed] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setMissed(true), PATIENCE_MS)
    return () => clearTimeout(timer)
  }, [])
  if (!isMissed) return null
  return (
    <div
      role="status"
      className="flex min-h-9 flex-none items-center justify-center gap-2 border-b border-hairline bg-cream-warm px-4 text-caption text-text-secondary"
    >
      {progress ? <Spinner size={16} /> : <CircleAlert aria-hidden="true" size={16} />}
      {progress ?? t('shared.connection.lost')}
      {!progress && (
        <button
          type="button"
          onClick={onRetry}
          className="qu-hit min-h-9 px-2 font-semibold text-teal"
        >
          {common('actions.retry')}
        </button>
      )}
    </div>
  )
}
