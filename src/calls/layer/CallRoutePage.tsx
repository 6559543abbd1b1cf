import { Phone, PhoneMissed, Video } from 'lucide-react'
import { type ReactNode, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate, useParams } from 'react-router'
import { useCallStore } from '#core/live/call-store.ts'
import type { CallRecord } from '#core/records/call.ts'
import { fieldsOf, oneOf } from '#lib/readers.ts'
import { askToEndOtherSessions, hasConflictingSession } from '#live/session/owner.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { StatePanel } from '#ui/status/StatePanel.tsx'
import { readActiveCall } from '../calls-client.ts'
import { asCallRecord } from '../records.ts'
import { calls } from '../signalling/page-calls.ts'
import { isOutage } from '../signalling/signalling.ts'
import { chatPathOf } from './start-outgoing-call.ts'

/** Shows no call itself: it brings one forward, or offers to join it, and gives way to the chat. */
export function CallRoutePage() {
  const { conversationId = '' } = useParams()
  const { state } = useLocation()
  const navigate = useNavigate()
  const running = useCallStore((store) => store.activeSession?.call)
  const isRinging = useCallStore((store) => store.incoming !== null)
  const isRunningHere = running?.conversationId === conversationId
  const carried = carriedBy(state)

  useEffect(() => {
    const placed = carriedBy(state)
    if (placed) calls.show(placed.call, placed.role)
    else if (isRunningHere) useCallStore.getState().setSessionView('full')
    else return
    void navigate(chatPathOf(conversationId), { replace: true })
  }, [state, isRunningHere, conversationId, navigate])

  if (carried || isRunningHere || isRinging) return null
  return <CallOffer key={conversationId} conversationId={conversationId} />
}

function carriedBy(navigationState: unknown) {
  const fields = fieldsOf(navigationState)
  const call = asCallRecord(fields.call)
  const role = oneOf(['caller', 'callee'], fields.role)
  return call && role && { call, role }
}

/** What to offer after a failure. Only the service can say that a call is over: somebody may wait in it. */
const offerAfter = (failure: unknown) => (isOutage(failure) ? ('unknown' as const) : null)

function CallOffer({ conversationId }: { conversationId: string }) {
  const { t } = useTranslation('calls')
  const navigate = useNavigate()
  /** Undefined until the service has been asked. */
  const [offer, setOffer] = useState<CallRecord | null | 'unknown'>()
  const [joining, setJoining] = useState(false)

  useEffect(() => {
    if (offer !== undefined) return
    let isWanted = true
    void readActiveCall(conversationId)
      .catch(offerAfter)
      .then((call) => isWanted && setOffer(call))
    return () => {
      isWanted = false
    }
  }, [conversationId, offer])

  async function join(call: CallRecord) {
    setJoining(true)
    if ((await hasConflictingSession(call.callId)) && (await calls.hasGone(call))) setOffer(null)
    else if (await askToEndOtherSessions(call.callId)) {
      await calls.join(call).catch((failure) => setOffer(offerAfter(failure)))
    }
    setJoining(false)
  }

  if (offer === undefined) {
    return (
      <Centred>
        <p className="text-text-muted">{t('session.checking')}</p>
      </Centred>
    )
  }
  if (offer === 'unknown') {
    return (
      <LoadFailedPanel
        title={t('session.errors.connectionProblem')}
        onRetry={() => setOffer(undefined)}
      />
    )
  }
  if (offer === null) {
    const openChat = () => void navigate(chatPathOf(conversationId), { replace: true })
    return (
      <Centred>
        <StatePanel
          isPage
          icon={<PhoneMissed />}
          title={t('session.endedTitle')}
          body={t('session.endedBody')}
          action={
            <AppButton variant="primary" size="lg" onClick={openChat}>
              {t('session.openChat')}
            </AppButton>
          }
        />
      </Centred>
    )
  }
  const isVideo = offer.kind === 'video'
  return (
    <Centred>
      <StatePanel
        isPage
        icon={isVideo ? <Video /> : <Phone />}
        title={t(isVideo ? 'session.videoInProgress' : 'session.voiceInProgress')}
        body={t('session.joinNow')}
        action={
          <AppButton variant="primary" size="lg" busy={joining} onClick={() => void join(offer)}>
            {t(joining ? 'session.joining' : 'session.join')}
          </AppButton>
        }
      />
    </Centred>
  )
}

function Centred({ children }: { children: ReactNode }) {
  return (
    <div aria-live="polite" className="grid flex-1 place-items-center overflow-y-auto">
      {children}
    </div>
  )
}
