import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { provideCalls } from '#core/live/call-slot.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { announce } from '#ui/announcer/announce.ts'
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
      <OutgoingCallToast className="fixed inset-x-0 top-[calc(var(--qu-safe-top)+0.75rem)] z-float mx-auto" />
    </>
  )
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
