import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import { PersonaIcon } from '#account/persona-switch/PersonaIcon.tsx'
import type { Persona } from '#core/persona/model.ts'
import { ChoiceList } from '#ui/lists/ChoiceList.tsx'
import { JoinButton } from './JoinButton.tsx'
import { StepHeading } from './StepHeading.tsx'
import { StepPage, type StepState } from './StepPage.tsx'

interface ChooseStepProps {
  state: StepState
  /** Off for a further persona: there was no step before. */
  isCounted: boolean
  offered: readonly Persona[]
  chosen: Persona | null
  onChoose: (persona: Persona) => void
  onContinue: () => void
}

/** "How are you joining Quorel?" */
export function ChooseStep(props: ChooseStepProps) {
  const { state, isCounted, offered, chosen, onChoose, onContinue } = props
  const { t } = useTranslation('auth')
  const headingId = useId()
  return (
    <StepPage
      state={state}
      title={t('persona.barTitle')}
      step={isCounted ? [2, 2] : undefined}
      footer={<JoinButton ready={chosen !== null} busy={state.busy} onClick={onContinue} />}
    >
      <StepHeading id={headingId} title={t('persona.heading')}>
        {t('persona.sub')}
      </StepHeading>
      <ChoiceList
        labelledBy={headingId}
        choices={offered.map((persona) => ({
          value: persona,
          icon: <PersonaIcon persona={persona} />,
          title: t(`persona.option.${persona}.title`),
          caption: t(`persona.option.${persona}.body`),
        }))}
        chosen={chosen}
        onChoose={onChoose}
        disabled={state.busy}
      />
    </StepPage>
  )
}
