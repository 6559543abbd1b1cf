import { Phone } from 'lucide-react'
import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { provideCalls, setCallOn } from '#core/live/call-slot.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { SHELL_NAVIGATE_EVENT } from '#core/navigation/shell-navigation.ts'
import { announce } from '#ui/announcer/announce.ts'
import { SignOverLock } from '#ui/status/SignOverLock.tsx'
import { useLatest } from '#ui/use-latest.ts'
import { IncomingCallScreen } from '../alerts/IncomingCallScreen.tsx'
import { OutgoingCallToast } from '../alerts/OutgoingCallToast.tsx'
import { useCallSignaling } from '../signalling/page-calls.ts'
import { CallSessionLayer } from './CallSessionLayer.tsx'
import { startOutgoingCall } from './start-outgoing-call.ts'

/**
 * Where calls live on screen. All that it takes to ring, answer, decline and hang up is in this one
 * part, so that none of it waits for the network; only the screens of a running call come later.
 */
export function CallLayer() {
  useCallSignaling()
  useStayWithCall()
  const navigate = useLatest(useNavigate())
  useEffect(
    () => provideCalls((request) => startOutgoingCall({ ...request, navigate: navigate.current })),
    [navigate],
  )
  return (
    <>
      <CallAnnouncer />
      <CallSessionLayer />
      <IncomingCallScreen />
      <CoveredCallSign />
      <OutgoingCallToast />
    </>
  )
}

/** A call goes on wherever a tapped notification or a link leads, and must not hide that page. */
function useStayWithCall(): void {
  const isCallOn = useCallStore(
    ({ incoming, outgoing, activeSession, ending }) =>
      !!(incoming ?? outgoing ?? activeSession ?? ending),
  )
  useEffect(() => setCallOn(isCallOn), [isCallOn])
  useEffect(() => {
    const showPage = () => useCallStore.getState().setSessionView('minimized')
    addEventListener(SHELL_NAVIGATE_EVENT, showPage)
    return () => removeEventListener(SHELL_NAVIGATE_EVENT, showPage)
  }, [])
}

/** Neither the lock nor another call may hide that a microphone is open, or why the device rings. */
function CoveredCallSign() {
  const { t } = useTranslation('calls')
  const isLocked = useAppLockStore((store) => store.locked)
  const isRinging = useCallStore((store) => store.incoming !== null)
  const running = useCallStore((store) => store.activeSession?.call)
  const news = [
    running &&
      (isLocked || isRinging) &&
      t(running.kind === 'video' ? 'session.videoInProgress' : 'session.voiceInProgress'),
    isLocked && isRinging && t('incoming.unlockToAnswer'),
  ]
  return <SignOverLock icon={<Phone />} news={news} />
}

function CallAnnouncer() {
  const { t } = useTranslation('calls')
  const news = useCallStore(({ activeSession, ending }) =>
    activeSession?.connectedAt ? 'connected' : ending?.kind,
  )
  const text = news && t(`announce.${news}`)
  useEffect(() => {
    if (text) announce(text)
  }, [text])
  return null
}
