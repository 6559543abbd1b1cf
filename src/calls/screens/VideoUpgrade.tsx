import { Video, VideoOff } from 'lucide-react'
import { type ReactNode, useEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useCallStore } from '#core/live/call-store.ts'
import type { CallRecord } from '#core/records/call.ts'
import { type Fields, fieldsOf } from '#lib/readers.ts'
import { notificationsSocket } from '#realtime/sockets/page-sockets.ts'
import { announce } from '#ui/announcer/announce.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useLatest } from '#ui/use-latest.ts'
import { cancelVideoUpgrade, requestVideoUpgrade, respondVideoUpgrade } from '../calls-client.ts'
import type { ShowSurfaceToast } from '../widgets/SurfaceToast.tsx'
import type { CallRoom } from './call-room.ts'

const NOTE_MS = 3200

const shownCall = () => useCallStore.getState().activeSession?.call

/** Hears an event of this call, and of no other. */
function useCallEvent(callId: string, name: string, listener: (event: Fields) => void) {
  const latest = useLatest(listener)
  useEffect(
    () =>
      notificationsSocket.onEvent(name, (payload) => {
        const event = fieldsOf(payload)
        if (event.callId === callId) latest.current(event)
      }),
    [callId, name, latest],
  )
}

/** Turns a voice call to video. Nobody's camera opens but by their own press, on this device. */
export function useVideoUpgrade(
  { callId, pendingUpgrade }: CallRecord,
  { me, turnCameraOn }: CallRoom,
  name: string,
  say: ShowSurfaceToast,
) {
  const { t } = useTranslation('calls')
  const [isBusy, setBusy] = useState(false)
  const expectsAnswer = useRef(false)

  /** Answers whether the request got through. If not, the cards stay as they are. */
  async function send(request: Promise<CallRecord | null>): Promise<boolean> {
    const before = shownCall()
    setBusy(true)
    try {
      const call = await request
      // An event that came meanwhile is at least as new.
      if (call && shownCall() === before) useCallStore.getState().updateActiveCall(call)
      return true
    } catch {
      return false
    } finally {
      setBusy(false)
    }
  }

  const onAnswer = (act: () => void) => (event: { by?: unknown }) => {
    if (event.by === me || !expectsAnswer.current) return
    expectsAnswer.current = false
    act()
  }
  useCallEvent(callId, 'call:upgrade-accepted', onAnswer(turnCameraOn))
  useCallEvent(
    callId,
    'call:upgrade-declined',
    onAnswer(() => say(t('upgrade.stayVoice', { name }))),
  )

  return {
    isBusy,
    name,
    askedBy: pendingUpgrade && (pendingUpgrade.by === me ? 'me' : 'peer'),
    request(): void {
      if (isBusy || pendingUpgrade) return
      // Set already now: the other side's answer can come before the service's own.
      expectsAnswer.current = true
      void send(requestVideoUpgrade(callId))
    },
    cancel(): void {
      expectsAnswer.current = false
      void send(cancelVideoUpgrade(callId))
    },
    async answer(choice: 'withCam' | 'camOff' | 'notNow'): Promise<void> {
      expectsAnswer.current = false
      if (!(await send(respondVideoUpgrade(callId, choice !== 'notNow')))) return
      if (choice === 'camOff') say(t('upgrade.doneNote'), { variant: 'note', duration: NOTE_MS })
      if (choice === 'withCam' && (await turnCameraOn())) say(t('upgrade.videoAdded'))
    },
  }
}

export function UpgradeCard({ upgrade }: { upgrade: ReturnType<typeof useVideoUpgrade> }) {
  const { t } = useTranslation('calls')
  const { askedBy, isBusy, name, answer, cancel } = upgrade
  if (!askedBy) return null
  if (askedBy === 'me') {
    return (
      <Card title={t('upgrade.sentTitle')} body={t('upgrade.sentSub', { name })}>
        <AppButton variant="text" disabled={isBusy} onClick={cancel}>
          {t('upgrade.cancel')}
        </AppButton>
      </Card>
    )
  }
  return (
    <Card title={t('upgrade.inTitle', { name })} body={t('upgrade.inSub')}>
      <div className="mt-2 grid grid-cols-[repeat(auto-fit,minmax(7.5rem,1fr))] gap-2 [&>*]:px-2">
        <AppButton variant="primary" disabled={isBusy} onClick={() => void answer('withCam')}>
          <Video aria-hidden="true" size={20} />
          {t('upgrade.withCam')}
        </AppButton>
        <AppButton disabled={isBusy} onClick={() => void answer('camOff')}>
          <VideoOff aria-hidden="true" size={20} />
          {t('upgrade.camOff')}
        </AppButton>
      </div>
      <AppButton variant="text" disabled={isBusy} onClick={() => void answer('notNow')}>
        {t('upgrade.notNow')}
      </AppButton>
    </Card>
  )
}

function Card({ title, body, children }: { title: string; body: string; children: ReactNode }) {
  useEffect(() => announce(title), [title])
  return (
    <section className="qu-rise grid grid-cols-1 gap-2 rounded-sheet bg-card p-4 pb-2 text-center [--ring:var(--qu-teal-bright)]">
      <h3 className="font-bold leading-snug text-heading [overflow-wrap:anywhere]">{title}</h3>
      <p className="text-small text-text-secondary">{body}</p>
      {children}
    </section>
  )
}
