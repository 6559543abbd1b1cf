import { useTranslation } from 'react-i18next'
import { addTexts } from '#core/language/language.ts'
import { useCallStore } from '#core/live/call-store.ts'
import type { CallRecord } from '#core/records/call.ts'
import en from '#i18n/calls/bar.en.ts'
import fa from '#i18n/calls/bar.fa.ts'
import { formatDuration } from '#ui/time/format.ts'
import { useNow } from '#ui/time/use-now.ts'
import { StatusBar } from './StatusBar.tsx'

addTexts('calls', { en, fa })

function labelOf({ conversationType, recipients = [], kind }: CallRecord) {
  const isGroup = conversationType === 'group' || recipients.length > 1
  if (kind === 'video') return isGroup ? 'bar.groupVideo' : 'bar.video'
  return isGroup ? 'bar.groupVoice' : 'bar.voice'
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
        <span className="truncate">{t(labelOf(session.call))}</span>
        {session.connectedAt !== null && <TimeSince start={session.connectedAt} />}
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
