import { useTranslation } from 'react-i18next'
import { addTexts } from '#core/language/language.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { type CallRecord, isGroupCall } from '#core/records/call.ts'
import en from '#i18n/calls/bar.en.ts'
import fa from '#i18n/calls/bar.fa.ts'
import { formatDuration } from '#ui/time/format.ts'
import { useNow } from '#ui/time/use-now.ts'
import { StatusBar } from './StatusBar.tsx'

addTexts('calls', { en, fa })

function labelOf(call: CallRecord) {
  if (call.kind === 'video') return isGroupCall(call) ? 'bar.groupVideo' : 'bar.video'
  return isGroupCall(call) ? 'bar.groupVoice' : 'bar.voice'
}

/** Leads back to the call that goes on behind the page. */
export function CallBar() {
  const { t } = useTranslation('calls')
  const session = useCallStore((store) => store.activeSession)
  const isMinimized = useCallStore((store) => store.sessionView === 'minimized')
  const setSessionView = useCallStore((store) => store.setSessionView)
  if (!session || !isMinimized) return null
  return (
    <div data-bar="" className="peer flex-none bg-own pt-safe-top">
      <StatusBar onClick={() => setSessionView('full')} action={t('bar.return')}>
        <span className="flex min-w-0 flex-wrap gap-x-2.5 py-1 leading-tight">
          <span>{t(labelOf(session.call))}</span>
          {/* What the call's own screen says has come with the call. */}
          {session.isAlone ? (
            <span>
              {t(isGroupCall(session.call) ? 'session.waitingOthers' : 'session.connecting')}
            </span>
          ) : (
            session.connectedAt !== null && <TimeSince start={session.connectedAt} />
          )}
          {session.isMuted && <span>{t('controls.micOff')}</span>}
        </span>
      </StatusBar>
    </div>
  )
}

function TimeSince({ start }: { start: number }) {
  const { language } = useTranslation().i18n
  const now = useNow(1000)
  return (
    <bdi dir="ltr" className="flex-none tabular-nums">
      {formatDuration(now - start, language)}
    </bdi>
  )
}
