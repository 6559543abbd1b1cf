import { PhoneOff } from 'lucide-react'
import { useCallback, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate } from 'react-router'
import { useCallStore } from '#core/live/call-store.ts'
import type { CallEnding } from '#core/records/call.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { inItsHome } from '#realtime/bootstrap/open-notice.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ignoreLatePress } from '#ui/overlays/double-press.ts'
import { restingFocus } from '#ui/overlays/focus-trap.ts'
import { formatDuration } from '#ui/time/format.ts'
import { nameInCall } from '../call-names.ts'
import { ENDED_TEXTS } from '../tables.ts'
import { CallSurface } from '../widgets/CallSurface.tsx'
import { chatPathOf, startOutgoingCall } from './start-outgoing-call.ts'

const SHOWN_MS = 1600

const clearEnding = () => useCallStore.getState().setEnding(null)

/** A call that was never placed names nobody, but the id of a direct conversation does. */
function endedPeerName({ peerName, peerUid, conversationId }: CallEnding, me: string | null) {
  if (peerName) return peerName
  const both = conversationId?.startsWith('c:') ? conversationId.split(':').slice(1) : []
  const userId = peerUid ?? both.find((id) => id && id !== me)
  return userId && nameInCall(conversationId, { userId })
}

/** Says how a call ended. The screen goes by itself, unless the person turns to it. */
export function CallEndedScreen({ ending }: { ending: CallEnding }) {
  const { conversationId, callKind = 'audio', durationMs } = ending
  const { t, i18n } = useTranslation('calls')
  const navigate = useNavigate()
  const { pathname } = useLocation()
  const me = useAuthStore((state) => state.userId)
  const [touched, setTouched] = useState(false)
  const chatPath = chatPathOf(conversationId)

  const dismiss = useCallback(() => {
    clearEnding()
    if (pathname.startsWith('/call/')) void navigate(chatPath, { replace: true })
  }, [pathname, navigate, chatPath])

  useEffect(() => {
    if (touched) return
    const timer = setTimeout(() => {
      dismiss()
      ignoreLatePress()
    }, SHOWN_MS)
    return () => clearTimeout(timer)
  }, [touched, dismiss])

  function callAgain() {
    clearEnding()
    if (conversationId) void startOutgoingCall({ conversationId, kind: callKind, navigate })
  }

  function backToChat() {
    clearEnding()
    if (pathname !== chatPath) void navigate(inItsHome(chatPath))
  }

  const { title, subtitle, named } = ENDED_TEXTS[ending.kind]
  const name = endedPeerName(ending, me) ?? ''
  const touch = () => setTouched(true)
  return (
    <CallSurface
      role="alertdialog"
      aria-label={t(title)}
      isVideo={callKind === 'video'}
      onEscape={dismiss}
      onPointerDown={touch}
      // Not on entering: a resting mouse enters whatever appears under it.
      onPointerMove={touch}
      onKeyDown={touch}
      onFocus={({ relatedTarget, currentTarget }) => {
        if (currentTarget.contains(relatedTarget)) touch()
      }}
      className="items-center px-gutter py-10 text-center sideways:py-4"
    >
      <div className="my-auto flex w-full max-w-[20rem] flex-col items-center gap-2">
        <span className="mb-4 grid size-20 place-items-center rounded-pill bg-live-pill sideways:hidden">
          <PhoneOff aria-hidden="true" size={32} />
        </span>
        <h2 {...restingFocus} className="text-title font-bold outline-none">
          {t(title)}
        </h2>
        {subtitle && (name || !named) && <p className="text-live-text">{t(subtitle, { name })}</p>}
        {durationMs > 0 && (
          <p className="text-small text-live-sub">
            {t('ended.duration')} · <bdi dir="ltr">{formatDuration(durationMs, i18n.language)}</bdi>
          </p>
        )}
        <AppButton
          variant="primary"
          size="lg"
          block
          className="mt-8 sideways:mt-2"
          onClick={callAgain}
        >
          {t('ended.callAgain')}
        </AppButton>
        <AppButton size="lg" block className="text-on-dark hover:bg-live-pill" onClick={backToChat}>
          {t('ended.backChat')}
        </AppButton>
      </div>
    </CallSurface>
  )
}
