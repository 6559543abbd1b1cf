import { type ReactNode, useEffect, useId, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { liveTheme } from '../../rules/live-theme.ts'

const CENTRED = 'm-auto flex w-full max-w-sm flex-col items-center gap-3 px-6 py-10 text-center'
const BUTTONS = 'mt-4 flex w-full flex-col gap-2'

interface StageStatusProps {
  title: string
  body?: string
  role?: 'status' | 'alert' | 'alertdialog'
  /** The buttons that lead on. */
  children: ReactNode
}

/** Stands in the stage's place when there is none to show. */
export function StageStatus(props: StageStatusProps) {
  const titleId = useId()
  return (
    <div {...(props.role && { role: props.role, 'aria-labelledby': titleId })} className={CENTRED}>
      <h1
        ref={useArrivalFocus()}
        id={titleId}
        tabIndex={-1}
        className="text-display font-bold outline-none"
      >
        {props.title}
      </h1>
      {props.body && <p className={liveTheme.sub}>{props.body}</p>}
      <div className={BUTTONS}>{props.children}</div>
    </div>
  )
}

interface RecordingNoticeProps {
  title: string
  isRecorded: boolean
  /** The notice takes the place of a stage where somebody may be typing: a space must not press "OK". */
  isInterruption: boolean
  onOk(): void
  onBack(): void
}

/** Says whether the event is recorded, before somebody takes part in it. */
export function RecordingNotice(props: RecordingNoticeProps) {
  const { title, isRecorded, isInterruption } = props
  const { t } = useTranslation('rooms')
  const noticeId = useId()
  const heading = useRef<HTMLHeadingElement>(null)
  const ok = useRef<HTMLButtonElement>(null)
  useEffect(() => (isInterruption ? heading : ok).current?.focus(), [isInterruption])
  return (
    <div role="dialog" aria-labelledby={noticeId} className={CENTRED}>
      {title && (
        <p dir="auto" className={`max-w-full truncate text-small ${liveTheme.sub}`}>
          {title}
        </p>
      )}
      <h1 ref={heading} id={noticeId} tabIndex={-1} className="text-display font-bold outline-none">
        {isRecorded && (
          <span
            aria-hidden="true"
            className="me-2 inline-block size-2.5 rounded-pill bg-live-danger-text"
          />
        )}
        {t(isRecorded ? 'consent.recordedNotice' : 'eventDetails.recordedNo')}
      </h1>
      {isRecorded && <p className={liveTheme.sub}>{t('consent.note')}</p>}
      <div className="mt-4 grid w-full grid-cols-2 gap-2">
        <AppButton size="lg" onClick={props.onBack}>
          {t('consent.back')}
        </AppButton>
        <AppButton ref={ok} variant="primary" size="lg" onClick={props.onOk}>
          {t('consent.ok')}
        </AppButton>
      </div>
    </div>
  )
}
