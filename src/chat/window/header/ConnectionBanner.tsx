import { CircleAlert } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { currentAccessToken } from '#core/session/page-session.ts'
import { chatV2Socket, useChatV2SocketState } from '#realtime/sockets/page-sockets.ts'
import { Spinner } from '#ui/status/Spinner.tsx'

/** A connection that is back by then was never missed; a strip that flashes only unsettles. */
const PATIENCE_MS = 1000

function connectAgain(): void {
  const token = currentAccessToken()
  if (token && !chatV2Socket.isConnected()) chatV2Socket.connect(token)
}

/** Says that nothing new arrives for now. */
export function ConnectionBanner() {
  return useChatV2SocketState() === 'connected' ? null : <MissingConnection />
}

function MissingConnection() {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  const state = useChatV2SocketState()
  const [isMissed, setMissed] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setMissed(true), PATIENCE_MS)
    return () => clearTimeout(timer)
  }, [])
  if (!isMissed) return null
  // While the page starts there is no socket yet.
  const isConnecting = state === 'connecting' || !chatV2Socket.getSocket()
  return (
    <div
      role="status"
      className="flex min-h-9 flex-none items-center justify-center gap-2 border-b border-hairline bg-cream-warm px-4 text-caption text-text-secondary"
    >
      {isConnecting ? <Spinner size={16} /> : <CircleAlert aria-hidden="true" size={16} />}
      {t(isConnecting ? 'shared.connection.connecting' : 'shared.connection.lost')}
      {!isConnecting && (
        <button
          type="button"
          onClick={connectAgain}
          className="qu-hit min-h-9 px-2 font-semibold text-teal"
        >
          {common('actions.retry')}
        </button>
      )}
    </div>
  )
}
