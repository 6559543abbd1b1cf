import { Phone, Video } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useCallStore } from '#core/live/call-store.ts'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import type { CallRecord } from '#core/records/call.ts'
import {
  callPermissionsGranted,
  isMediaPermissionExplained,
  markCallExplained,
  markMediaPermissionExplained,
} from '#live/capture/explainer.ts'
import { announce } from '#ui/announcer/announce.ts'
import { restingFocus } from '#ui/overlays/focus-trap.ts'
import { calls, useCallActions } from '../signalling/page-calls.ts'
import { CallFace } from '../widgets/CallFace.tsx'
import { CallKey } from '../widgets/CallKey.tsx'
import { CallSurface } from '../widgets/CallSurface.tsx'
import { CallOfferDialog } from './CallOfferDialog.tsx'
import { MediaPermissionDialog } from './MediaPermissionDialog.tsx'
import { CallNote } from './OutgoingCallToast.tsx'

/** Thumbs that were typing go on for a moment after the keys of a ring have come under them. */
const UNNOTICED_MS = 600

/** A locked app rings, but neither names the caller nor lets anybody answer until it is opened. */
export function IncomingCallScreen() {
  const call = useCallStore((store) => store.incoming)
  const isLocked = useAppLockStore((store) => store.locked)
  // What opens last lies on top: the ring opens anew when a call's screen has come after it.
  const below = useCallStore((it) => it.sessionView === 'full' && it.activeSession?.call.callId)
  const { t } = useTranslation('calls')
  const { accept } = useCallActions()
  const [isAnswering, setAnswering] = useState(false)
  const { offer } = calls.useOffer()
  if (isLocked) return null
  // Until the service has answered, nothing else tells that the press has counted.
  if (!call && isAnswering) return <CallNote text={t('session.connecting')} />
  if (!call) {
    return (
      offer?.state === 'accepted' && <CallOfferDialog call={offer} onJoin={() => answer(offer)} />
    )
  }

  function answer(ringing: CallRecord) {
    setAnswering(true)
    void accept(ringing).finally(() => setAnswering(false))
  }
  return <RingingCall key={`${call.callId} ${below}`} call={call} onAnswer={answer} />
}

interface RingingCallProps {
  call: CallRecord
  onAnswer(call: CallRecord): void
}

function RingingCall({ call, onAnswer }: RingingCallProps) {
  const { t } = useTranslation('calls')
  const { decline } = useCallActions()
  const [isExplaining, setExplaining] = useState(false)
  const [isNew, setNew] = useState(true)
  const isVideo = call.kind === 'video'
  const kind = isVideo ? 'video' : 'audio'
  const KindIcon = isVideo ? Video : Phone
  const name = displayNameFor({ name: call.caller?.name, userId: call.caller?.uid })
  const label = t(isVideo ? 'incoming.ariaVideo' : 'incoming.ariaVoice', { name })
  useEffect(() => announce(label), [label])
  useEffect(() => {
    const timer = setTimeout(setNew, UNNOTICED_MS, false)
    return () => clearTimeout(timer)
  }, [])

  function goOn() {
    markMediaPermissionExplained()
    // While the browser was asked, the call may have gone, or been answered by a second tap.
    if (useCallStore.getState().incoming?.callId === call.callId) onAnswer(call)
  }

  async function onAccept() {
    if (isMediaPermissionExplained() || (await callPermissionsGranted(kind))) goOn()
    else setExplaining(true)
  }

  return (
    <>
      <CallSurface role="alertdialog" aria-label={label}>
        <div className="flex min-h-0 flex-1 flex-col items-center overflow-y-auto px-gutter pb-6 pt-[calc(var(--qu-safe-top)+64px)] text-center before:flex-1 after:flex-1 low:pt-8 [&>*]:flex-none">
          <CallFace name={name} size={128} isRinging className="mb-[min(88px,10vh)] low:hidden" />
          <h2
            {...restingFocus}
            className="line-clamp-2 text-hero font-bold outline-none [overflow-wrap:anywhere]"
          >
            <bdi>{name}</bdi>
          </h2>
          <p className="mt-1 flex items-center gap-2 text-lead text-live-text">
            <KindIcon aria-hidden="true" size={20} />
            {t(
              call.conversationType === 'group'
                ? 'incoming.startedGroupCall'
                : 'incoming.isCallingYou',
            )}
          </p>
        </div>
        <div className="flex flex-none justify-center gap-20 pb-[calc(var(--qu-safe-bottom)+44px)] low:pb-6">
          <CallKey
            Icon={Phone}
            look="end"
            size="xl"
            aria-label={t('incoming.ariaDecline')}
            caption={t('incoming.decline')}
            aria-disabled={isNew}
            onClick={() => isNew || void decline(call)}
          />
          <CallKey
            Icon={Phone}
            look="accept"
            size="xl"
            aria-label={t('incoming.ariaAccept')}
            caption={t('incoming.accept')}
            aria-disabled={isNew}
            onClick={() => isNew || void onAccept()}
          />
        </div>
      </CallSurface>
      <MediaPermissionDialog
        open={isExplaining}
        kind={kind}
        onContinue={() => {
          markCallExplained(kind)
          goOn()
        }}
        onCancel={() => setExplaining(false)}
      />
    </>
  )
}
