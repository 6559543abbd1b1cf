/*
 * Draws how a handover stands, on the window's screen with HandoverPanel and on the host's care
 * card with ArrivalPanel. Both are given a step that is already worked out and only choose what to
 * show for it. A press goes back to the caller through `onReport` or `onConfirm`, and the caller's
 * `busy` governs the button. The two panels share the button and the notices, and take their times
 * from the handover record through useTimes.
 */
import { Clock } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import type { CareWindow, HandoverState } from '../api/records.ts'
import { formatClock } from '../rules/labels.ts'
import type { HandoverStep } from '../rules/window-rules.ts'

/**
 * A time that is not recorded gives an empty string, so callers can test the result like a flag.
 */
function useTimes({ arrivalReportedAt, arrivalConfirmedAt }: HandoverState) {
  const { language } = useTranslation().i18n
  const clock = (at: string | null) => (at ? formatClock(at, language) : '')
  return { reported: clock(arrivalReportedAt), confirmed: clock(arrivalConfirmedAt) }
}

interface HandoverPanelProps {
  step: HandoverStep
  window: CareWindow
  busy: boolean
  onReport: () => void
}

/** The family's step on the window's screen, and for both sides what was recorded. */
export function HandoverPanel({ step, window: { handover }, busy, onReport }: HandoverPanelProps) {
  const { t } = useTranslation('lumeth')
  const { reported } = useTimes(handover)
  switch (step) {
    case 'report':
      return (
        <StepButton
          label={t('handover.delivered')}
          note={t('handover.deliveredNote')}
          busy={busy}
          onPress={onReport}
        />
      )
    case 'attested':
      return <Attested handover={handover} />
    case 'waiting':
      // The `b` stands in an array, so React needs a key on it; the plain strings beside it need
      // none.
      return (
        <Notice role="status" icon={<Clock size={20} />}>
          <DotJoined parts={[<b key="state">{t('handover.waiting')}</b>, reported]} />
          <p>{t('handover.waitingNote')}</p>
        </Notice>
      )
    case 'unconfirmed':
      return (
        <Unconfirmed>
          <DotJoined parts={[t('handover.recorded'), reported]} />
        </Unconfirmed>
      )
    // `confirm` ends here as well: it is the host's step, and its button is in ArrivalPanel.
    default:
      return null
  }
}

interface ArrivalPanelProps {
  step: HandoverStep
  handover: HandoverState
  busy: boolean
  onConfirm: () => void
}

/** The host's step, on the care card. */
export function ArrivalPanel({ step, handover, busy, onConfirm }: ArrivalPanelProps) {
  const { t } = useTranslation('lumeth')
  const { reported } = useTimes(handover)
  if (step === 'attested') return <Attested handover={handover} />
  if (step === 'unconfirmed') return <Unconfirmed />
  // Past this line the step is `confirm`. For `report` and `waiting` the care card shows nothing.
  if (step !== 'confirm') return null
  // Without a reported time the note is an empty string too, and StepButton leaves out its line
  // instead of naming a blank time.
  const note = reported && t('handover.arrivedNote', { time: reported })
  return <StepButton label={t('handover.arrived')} note={note} busy={busy} onPress={onConfirm} />
}

function StepButton({
  label,
  note,
  busy,
  onPress,
}: {
  label: string
  note: string
  busy: boolean
  onPress: () => void
}) {
  return (
    <div className="grid gap-2 text-center">
      <AppButton variant="primary" size="lg" busy={busy} onClick={onPress}>
        {label}
      </AppButton>
      {note && <MutedText>{note}</MutedText>}
    </div>
  )
}

function Attested({ handover }: { handover: HandoverState }) {
  const { t } = useTranslation('lumeth')
  // `confirmed` also decides whether the host's part is worded at all; when it is empty, no
  // sentence with a blank time is made.
  const { reported, confirmed } = useTimes(handover)
  return (
    <Notice tone="sage" role="status">
      <DotJoined
        parts={[
          <b key="state">{t('handover.recorded')}</b>,
          reported,
          confirmed && t('handover.hostConfirmed', { time: confirmed }),
        ]}
      />
    </Notice>
  )
}

/**
 * HandoverPanel passes the reported time as children. ArrivalPanel passes nothing, and the middle
 * paragraph is then left out.
 */
function Unconfirmed({ children }: { children?: ReactNode }) {
  const { t } = useTranslation('lumeth')
  return (
    <Notice>
      <b>{t('handover.notConfirmed')}</b>
      {children && <p>{children}</p>}
      <p>{t('handover.notConfirmedNote')}</p>
    </Notice>
  )
}
