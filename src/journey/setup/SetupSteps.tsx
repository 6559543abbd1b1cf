import { Building2, FolderHeart, NotebookPen, Sparkles, Users } from 'lucide-react'
import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import {
  type ChildFormValue,
  childFormToPerson,
  missingChildFields,
} from '#account/child/child-form.ts'
import type { Talks } from '#account/child/records.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { JourneyIcon } from '#ui/icons/JourneyIcon.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow, RowTile } from '#ui/lists/ListRow.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { MutedText, SecondaryText } from '#ui/text/StyledText.tsx'
import { AbilitiesQuestion } from '../AbilitiesQuestion.tsx'
import { IdentityFields } from '../IdentityFields.tsx'

const setupReasonIcons = [
  [1, Sparkles],
  [2, NotebookPen],
  [3, Users],
  [4, FolderHeart],
  [5, Building2],
] as const

const FIELD_LABELS = {
  'child.firstName': 'setup.firstName',
  'child.lastName': 'setup.lastName',
  'child.birthDate': 'setup.dob',
  'child.sex': 'setup.sex',
} as const

function StepTitle({ title, line }: { title: string; line: string }) {
  return (
    <div>
      <h1 ref={useArrivalFocus()} tabIndex={-1} className="qu-display outline-none">
        {title}
      </h1>
      <SecondaryText className="mt-1 [overflow-wrap:anywhere]">{line}</SecondaryText>
    </div>
  )
}

export function SetupIntroStep({ onStart }: { onStart: () => void }) {
  const { t } = useTranslation('journey')
  return (
    <>
      <RowTile className="size-14 rounded-card [&_svg]:size-[1.625rem]">
        <JourneyIcon />
      </RowTile>
      <StepTitle title={t('intro.title')} line={t('intro.body')} />
      <ListGroup variant="list">
        {setupReasonIcons.map(([number, Icon]) => (
          <ListRow
            key={number}
            wrap
            icon={<Icon />}
            title={t(`intro.reason${number}Title`)}
            caption={t(`intro.reason${number}Body`)}
          />
        ))}
      </ListGroup>
      <Notice>{t('intro.foot')}</Notice>
      <AppButton variant="primary" size="lg" block onClick={onStart}>
        {t('intro.cta')}
      </AppButton>
      <MutedText className="-mt-2 text-center">{t('intro.footNote')}</MutedText>
    </>
  )
}

interface SetupWhoStepProps {
  value: ChildFormValue
  onChange: (changes: Partial<ChildFormValue>) => void
  onContinue: () => void
}

export function SetupWhoStep({ value, onChange, onContinue }: SetupWhoStepProps) {
  const { t } = useTranslation('journey')
  const sexId = useId()
  const missing = missingChildFields(value).map((field) => t(FIELD_LABELS[field]))
  return (
    <>
      <StepTitle title={t('setup.whoTitle')} line={t('setup.whoIntro')} />
      <Card className="flex flex-col gap-4 py-4">
        <IdentityFields value={value} onChange={onChange} />
        <fieldset aria-labelledby={sexId} className="grid grid-cols-2 gap-2">
          <FieldLabel id={sexId} className="col-span-2">
            {t('setup.sex')}
          </FieldLabel>
          {(['boy', 'girl'] as const).map((sex) => (
            <Chip
              key={sex}
              pressed={value.sex === sex}
              onClick={() => onChange({ sex })}
              className="min-h-tap justify-center text-body"
            >
              {t(`setup.${sex}`)}
            </Chip>
          ))}
        </fieldset>
      </Card>
      <AppButton
        variant="primary"
        size="lg"
        block
        disabled={!childFormToPerson(value)}
        onClick={onContinue}
      >
        {t('setup.whoCta')}
      </AppButton>
      <div className="-mt-2 text-center">
        {missing.length > 0 && (
          <MutedText>
            {t('setup.whoMissing', { fields: missing.join(t('setup.listSep')) })}
          </MutedText>
        )}
        <MutedText>{t('setup.whoFootNote')}</MutedText>
      </div>
    </>
  )
}

interface SetupAbilitiesStepProps {
  name: string
  talks: Talks | null
  onTalks: (talks: Talks) => void
  isLast: boolean
  saving: boolean
  problem: string | null
  isUnsure: boolean
  onSave: (talks: Talks | null) => void
}

export function SetupAbilitiesStep(props: SetupAbilitiesStepProps) {
  const { name, talks, onTalks, isLast, saving, problem, isUnsure, onSave } = props
  const { t } = useTranslation(['journey', 'skills'])
  const label = t(isLast ? 'setup.abilitiesCta' : 'skills:setup.abilitiesCta')
  return (
    <>
      <StepTitle title={t('setup.abilitiesTitle')} line={t('setup.abilitiesIntro', { name })} />
      <AbilitiesQuestion talks={talks} onTalks={onTalks} disabled={saving} />
      <Notice>{t('setup.abilitiesNote')}</Notice>
      <ProblemNotice isUnsure={isUnsure}>{problem}</ProblemNotice>
      <div className="flex flex-col gap-2">
        <AppButton variant="primary" size="lg" busy={saving} onClick={() => onSave(talks)}>
          {saving ? t('setup.saving') : label}
        </AppButton>
        <AppButton variant="text" disabled={saving} onClick={() => onSave(null)}>
          {t('setup.skip')}
        </AppButton>
        <MutedText className="text-center">{t('setup.abilitiesFootNote')}</MutedText>
      </div>
    </>
  )
}
