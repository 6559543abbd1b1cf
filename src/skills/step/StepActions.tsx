import { Eye } from 'lucide-react'
import { useId } from 'react'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import type { NodePractice } from '../api/records.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import type { StepOffers } from './rules.ts'
import type { Step } from './use-step.ts'

interface ActionsProps {
  step: Step
  offers: StepOffers
}

export function FamilyActions({
  step,
  offers,
  selected,
  name,
}: ActionsProps & { selected: NodePractice | undefined; name: string }) {
  const { t } = useGrowthText()
  const hintId = useId()
  const [entry] = step.entries
  return (
    <>
      {offers.plan && (
        <AppButton
          block
          size="lg"
          variant={entry ? 'outline' : 'primary'}
          aria-pressed={Boolean(entry)}
          busy={step.isPlanBusy}
          disabled={step.isStill}
          className={`min-w-0 py-1.5 ${entry ? 'border-success bg-success-tint text-success-text hover:bg-sage-tint' : ''}`}
          onClick={() => (entry ? step.removeFromPlan() : selected && step.addToPlan(selected.key))}
        >
          <span className="grid">
            {t(entry ? 'growth.plan.inPlan' : 'growth.plan.add')}
            <bdi className="truncate text-caption font-normal leading-tight">
              {entry?.title || selected?.title}
            </bdi>
          </span>
        </AppButton>
      )}
      {offers.reportSeen && (
        <>
          <p id={hintId} className="text-center text-caption text-text-muted">
            {name.trim()
              ? t('growth.step.seenHint', { name: isolated(name.trim()) })
              : t('growth.step.seenHintNoName')}
          </p>
          <AppButton
            block
            variant={offers.plan ? 'outline' : 'primary'}
            aria-describedby={hintId}
            busy={step.isAssessBusy}
            disabled={step.isStill}
            onClick={step.reportSeen}
          >
            {!step.isAssessBusy && <Eye aria-hidden="true" size={20} />}
            {t('growth.step.seen')}
          </AppButton>
        </>
      )}
    </>
  )
}

export type Panel = 'assign' | 'note'

interface PractitionerActionsProps extends ActionsProps {
  /** The panel that has just closed: its button takes the focus back. */
  backFrom: Panel | undefined
  onOpen(panel: Panel): void
}

export function PractitionerActions({ step, offers, backFrom, onOpen }: PractitionerActionsProps) {
  const { t } = useGrowthText()
  return (
    <>
      {offers.confirm && (
        <AppButton
          block
          size="lg"
          variant="primary"
          busy={step.isAssessBusy}
          onClick={step.confirm}
        >
          {t('practitioner.step.confirm')}
        </AppButton>
      )}
      <div className="flex flex-wrap gap-2">
        {(['assign', 'note'] as const)
          .filter((panel) => offers[panel])
          .map((panel) => (
            <AppButton
              key={panel}
              variant={panel === 'assign' && !offers.confirm ? 'primary' : 'outline'}
              className="flex-[1_1_7rem]"
              autoFocus={panel === backFrom}
              disabled={step.isStill}
              onClick={() => onOpen(panel)}
            >
              {t(`practitioner.step.${panel}`)}
            </AppButton>
          ))}
      </div>
    </>
  )
}
