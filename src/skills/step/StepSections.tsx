import { Check } from 'lucide-react'
import { useRef } from 'react'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { BodyText, MutedText } from '#ui/text/StyledText.tsx'
import type { ConfirmRole, NodeStatus } from '../api/records.ts'
import { useGrowthText } from '../growth/growth-text.ts'
import { useGrowthPersona } from '../growth/persona.ts'
import { PracticeDetail, PracticePicker } from './PracticePicker.tsx'
import { confirmNoteKind, type PracticeChoice } from './rules.ts'
import { OptionText, optionCardClass, StepSection } from './StepParts.tsx'
import type { StepData } from './use-step.ts'

interface StepMeaningProps {
  data: StepData
  status: NodeStatus
  name: string
}

export function StepMeaning({ data: { node, step }, status, name }: StepMeaningProps) {
  const { t, digits } = useGrowthText()
  return (
    <StepSection title={t('growth.step.means')}>
      <BodyText>
        <bdi>{node.concept}</bdi>
      </BodyText>
      {status === 'not_due' && step?.typicalAge && (
        <Notice>
          {t('growth.step.laterNote', { n: digits(Math.round(step.typicalAge.fromMonths / 12)) })}
        </Notice>
      )}
      {status === 'not_applicable' && (
        <Notice>{t('growth.step.ruledOut', { name: isolated(name) })}</Notice>
      )}
    </StepSection>
  )
}

interface StepPracticesProps {
  choice: PracticeChoice
  showsGuide: boolean
  onSelect(practiceKey: string): void
  onMore(): void
}

export function StepPractices({ choice, showsGuide, onSelect, onMore }: StepPracticesProps) {
  const { t, digits } = useGrowthText()
  const isFamily = useGrowthPersona().persona === 'family'
  const list = useRef<HTMLDivElement>(null)
  const { shown, selected, hidden } = choice
  const title = t('growth.step.practices')
  if (shown.length === 0) {
    return (
      <StepSection title={title}>
        <MutedText>{t('growth.step.noPractices')}</MutedText>
      </StepSection>
    )
  }
  return (
    <StepSection title={title}>
      {showsGuide && <MutedText>{t('growth.step.guide')}</MutedText>}
      <div ref={list} tabIndex={-1} className="outline-none">
        {isFamily ? (
          <PracticePicker
            label={title}
            practices={shown}
            selected={selected?.key}
            onSelect={onSelect}
          />
        ) : (
          <ul className="grid gap-2">
            {shown.map((practice) => (
              <li key={practice.key} className={optionCardClass()}>
                <OptionText title={practice.title}>
                  <PracticeDetail practice={practice} />
                </OptionText>
              </li>
            ))}
          </ul>
        )}
      </div>
      {hidden > 0 && (
        <AppButton
          variant="text"
          size="sm"
          className="-mb-2 self-start"
          onClick={() => {
            onMore()
            list.current?.focus({ preventScroll: true })
          }}
        >
          {t('growth.step.morePractices', { n: digits(hidden) })}
        </AppButton>
      )}
    </StepSection>
  )
}

const ROLES = ['guardian', 'practitioner', 'self'] as const

interface StepConfirmersProps {
  roles: readonly ConfirmRole[]
  isBeyondLevel: boolean
}

export function StepConfirmers({ roles, isBeyondLevel }: StepConfirmersProps) {
  const { t } = useGrowthText()
  return (
    <StepSection title={t('growth.step.whoConfirms')}>
      <div className="flex flex-wrap gap-2">
        {ROLES.map((role) => {
          const confirms = roles.includes(role)
          return (
            <Chip
              key={role}
              tone={confirms ? 'sage' : 'dashed'}
              icon={confirms && <Check />}
              // Read aloud, a dashed chip would sound like one that confirms.
              aria-hidden={!confirms}
            >
              {t(`growth.step.role.${role}`)}
            </Chip>
          )
        })}
      </div>
      <MutedText>{t(`growth.step.confirmNote.${confirmNoteKind(roles)}`)}</MutedText>
      {isBeyondLevel && <Notice>{t('practitioner.step.notYourLevel')}</Notice>}
    </StepSection>
  )
}
