import type { UseQueryResult } from '@tanstack/react-query'
import { CircleCheck } from 'lucide-react'
import { type ComponentProps, type ReactNode, useEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { useOverlayCloser } from '#ui/overlays/use-overlay-closer.ts'
import { PinnedFooter } from '#ui/screen/PinnedFooter.tsx'
import { arriveInPlace } from '#ui/screen/page-arrival.ts'
import { ScreenFooter } from '#ui/screen/ScreenFooter.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { ProgressBar } from '#ui/status/ProgressBar.tsx'
import { RetryNotice } from '#ui/status/ReadFailed.tsx'
import { StatePanel } from '#ui/status/StatePanel.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { Renewed } from './MedicationParts.tsx'
import '#journey/texts.ts'

const STEPS = 2

interface MedicationScreenProps extends ComponentProps<typeof ScreenHeader> {
  /** The step of adding a medicine. */
  step?: 1 | 2
  /** The screen has no address of its own: a step back in the history would leave the whole section. */
  isInside?: boolean
  /** What the screen shows the doses of. */
  list?: UseQueryResult
  children: ReactNode
}

/** The frame of all medication screens. They replace one another in place, so each begins at its own top. */
export function MedicationScreen(props: MedicationScreenProps) {
  const { step, isInside = true, list, children, ...header } = props
  const { t, i18n } = useTranslation('journey')
  const top = useRef<HTMLDivElement>(null)
  useOverlayCloser(isInside, () => header.onBack?.())
  useEffect(() => {
    for (let box = top.current?.parentElement; box; box = box.parentElement) box.scrollTop = 0
    arriveInPlace()
  }, [])
  const progress =
    step &&
    t('medPhoto.step', {
      n: localizeDigits(step, i18n.language),
      total: localizeDigits(STEPS, i18n.language),
    })
  return (
    <div ref={top} className="flex flex-col gap-3">
      <ScreenHeader backLabel={t('profile.back')} {...header} />
      {step && (
        <div className="flex items-center gap-3">
          <ProgressBar value={step} total={STEPS} aria-label={progress} className="h-1 flex-1" />
          <MutedText aria-hidden="true">{progress}</MutedText>
        </div>
      )}
      <Notice>{t('medication.noAdvice')}</Notice>
      {list ? <Renewed read={list}>{children}</Renewed> : children}
    </div>
  )
}

/** Stands for what a write without an answer may have changed, until it has been read again. */
export function DoubtNotice({ checking, onCheck }: { checking: boolean; onCheck: () => void }) {
  const { t } = useTranslation(['journey', 'common'])
  return (
    <ProblemNotice isUnsure>
      <p>{t('common:write.unsure')}</p>
      <AppButton size="sm" busy={checking} onClick={onCheck} className="mt-2">
        {t('medication.checkAgain')}
      </AppButton>
    </ProblemNotice>
  )
}

/** Stands above doses that could not be read again: nobody may give one that was changed since. */
export function NotRenewedNotice({ list }: { list: UseQueryResult }) {
  const { t } = useTranslation('journey')
  if (!list.isError) return null
  return (
    <RetryNotice tone="warning" role="status" busy={list.isFetching} onRetry={list.refetch}>
      {t('medication.notRenewed')}
    </RetryNotice>
  )
}

interface SaveFooterProps {
  label: string
  /** Changes with what a press would do. */
  value?: string
  saving: boolean
  disabled: boolean
  onSave: () => void
  /** Stands at the button, where the family is looking. */
  failure: ReactNode
  footNote?: string
}

export function SaveFooter(props: SaveFooterProps) {
  const { label, value, saving, disabled, onSave, failure, footNote } = props
  return (
    <ScreenFooter isPadded>
      <PinnedFooter>
        <div className="grid gap-2">
          {failure}
          <AppButton
            variant="primary"
            size="lg"
            value={value}
            busy={saving}
            disabled={disabled}
            onClick={onSave}
          >
            {label}
          </AppButton>
          {footNote && <MutedText className="text-center">{footNote}</MutedText>}
        </div>
      </PinnedFooter>
    </ScreenFooter>
  )
}

interface SavedCardProps {
  title: string
  body: ReactNode
  /** What was not saved as the form had it. */
  warning?: string | false
  backLabel: string
  onBack: () => void
}

export function SavedCard({ title, body, warning, backLabel, onBack }: SavedCardProps) {
  return (
    <Card className="grid grid-cols-1 gap-3 pb-4">
      <StatePanel role="status" icon={<CircleCheck />} title={title} body={body} className="p-3" />
      <ProblemNotice tone="warning">{warning}</ProblemNotice>
      <AppButton size="lg" onClick={onBack}>
        {backLabel}
      </AppButton>
    </Card>
  )
}
