import { useQueryClient } from '@tanstack/react-query'
import { ChevronLeft } from 'lucide-react'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation } from 'react-router'
import { childFormToPerson } from '#account/child/child-form.ts'
import { offerCorrection } from '#account/child/identity.ts'
import { ownJourneyApi } from '#account/child/journey-api.ts'
import type { NewPerson, Person, Talks } from '#account/child/records.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { DailyLifeStep, StartingPointQuestions } from '#skills/lazy-screens.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { statusBarRoom } from '#ui/screen/status-bar-room.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { ProgressBar } from '#ui/status/ProgressBar.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { useWrite } from '#ui/use-write.ts'
import { ageFromDateOfBirth, displayNameOf, withPerson } from '../person.ts'
import { therapistsView, viewInForce } from '../profile/profile-rules.ts'
import { createChild, type FoundChild, findChild } from './create-child.ts'
import { SetupAbilitiesStep, SetupIntroStep, SetupWhoStep } from './SetupSteps.tsx'
import { NEW_CHILD, type TypedChild, typedChildren } from './typed-child.ts'

const personSetupSteps = { who: 1, abilities: 2, life: 3, start: 4 }

type NumberedStep = keyof typeof personSetupSteps

const STEP_BEFORE: Partial<Record<string, 'intro' | 'who'>> = { who: 'intro', abilities: 'who' }

interface PersonSetupWizardProps {
  /** A child that registration has created. */
  resume?: Person
  /** From now on nothing may take the wizard away from under what is typed. */
  onBegun: () => void
  onComplete: (person: Person) => void
}

export function PersonSetupWizard({ resume, onBegun, onComplete }: PersonSetupWizardProps) {
  const { t } = useTranslation('journey')
  const { pathname, search } = useLocation()
  const cache = useQueryClient()
  const hasSkills = featureFlags.skills()
  const subject = resume?.id ?? NEW_CHILD
  const form = typedChildren.useForm(subject)
  const change = (changes: Partial<TypedChild>) => typedChildren.change(subject, changes)
  const saving = useWrite<FoundChild, TypedChild>(`child ${subject}`, {
    about: t('title'),
    failed: t('setup.error'),
    holds: () => form,
    // From here on a press sends the answer alone.
    onEarlier: ({ result }) => setCreated(result.person),
    onSaved({ result, isWanted, isLate }) {
      // Takes away the wizard of whoever has left this one and come back.
      cache.setQueryData<Person[]>(
        queryKeys.journey.persons(),
        (held) => held && withPerson(held, result.person),
      )
      if (!isLate) void saveTalks(result, form.talks)
      // Whoever has gone back a step goes on from there.
      if (isWanted) goOn(result)
      else setCreated(result.person)
    },
  })
  const firstStep = resume ? 'abilities' : 'intro'
  const [step, setStep] = useState<'intro' | NumberedStep>(form.wasSent ? 'abilities' : firstStep)
  const [created, setCreated] = useState<Person | null>(null)

  const isBegun = step !== 'intro'
  useEffect(() => (isBegun ? holdPage() : undefined), [isBegun])

  const page = useRef<HTMLElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each step begins at its top.
  useLayoutEffect(() => {
    page.current?.parentElement?.scrollTo(0, 0)
  }, [step])

  async function saveTalks({ person: { id }, isOther }: FoundChild, talks: Talks | null) {
    if (!talks || isOther) return
    // A failure is let go: the child exists, and the profile asks the same question at its top.
    await ownJourneyApi()
      .updateAbilities(id, { talks })
      .catch(() => {})
    void cache.invalidateQueries({ queryKey: queryKeys.journey.overview(id) })
  }

  function goOn({ person, isOther }: FoundChild): void {
    offerCorrection(person, childFormToPerson(form) ?? {})
    typedChildren.discard(subject)
    setCreated(person)
    if (!hasSkills || isOther) onComplete(person)
    else setStep('life')
  }

  function save(talks: Talks | null): void {
    const person = resume ?? created
    const child = childFormToPerson(form)
    if (person) {
      void saveTalks({ person, isOther: false }, talks)
      goOn({ person, isOther: false })
    } else if (child) create(child, talks)
  }

  function create(child: NewPerson, talks: Talks | null): void {
    onBegun()
    const sent = { ...form, talks, wasSent: true }
    const isSamePerson = samePersonCheck()
    const api = ownJourneyApi()
    change(sent)
    void saving.write({
      // The answer follows once the child is there.
      carries: { ...sent, talks: null },
      // A family has one child here, and what exists is found.
      second: 'nothing',
      send: () =>
        createChild(api, child).catch((failure: unknown) => {
          // A sign-out has forgotten what was typed, though the same person may be back by now.
          if (isSamePerson()) change(sent)
          throw failure
        }),
      find: () => findChild(api, child),
      refresh: () => cache.invalidateQueries({ queryKey: queryKeys.journey.all }),
    })
  }

  // The address stays, and its page follows the wizard.
  const leadsToTherapist = viewInForce(new URLSearchParams(search)) === therapistsView
  const name = displayNameOf(resume ?? created ?? form)
  const before = resume ? undefined : STEP_BEFORE[step]
  const endStep = () => (step === 'life' ? setStep('start') : created && onComplete(created))
  const skillsStep = created && { personId: created.id, name, onDone: endStep, onLater: endStep }
  return (
    <main
      ref={page}
      className={`mx-auto flex w-full max-w-[35rem] flex-col gap-4 px-gutter pb-10 [&>:first-child]:mt-4 ${statusBarRoom(pathname)}`}
    >
      {step !== 'intro' && (
        <StepFrame
          step={step}
          disabled={saving.isStill}
          onBack={
            before &&
            (() => {
              saving.discard()
              change({ wasSent: false })
              setStep(before)
            })
          }
        />
      )}
      {leadsToTherapist && step === firstStep && <Notice>{t('setup.therapistWaits')}</Notice>}
      {step === 'intro' && (
        <SetupIntroStep
          onStart={() => {
            onBegun()
            setStep('who')
          }}
        />
      )}
      {step === 'who' && (
        <SetupWhoStep value={form} onChange={change} onContinue={() => setStep('abilities')} />
      )}
      {step === 'abilities' && (
        <SetupAbilitiesStep
          name={name}
          talks={form.talks}
          onTalks={(talks) => change({ talks })}
          isLast={!hasSkills}
          saving={saving.isStill}
          problem={saving.problem}
          isUnsure={saving.isUnsure}
          onSave={save}
        />
      )}
      {hasSkills && skillsStep && step === 'life' && (
        <DailyLifeStep {...skillsStep} ageYears={ageFromDateOfBirth(created)} />
      )}
      {hasSkills && skillsStep && step === 'start' && (
        <StartingPointQuestions {...skillsStep} titleAs="h1" />
      )}
    </main>
  )
}

interface StepFrameProps {
  step: NumberedStep
  onBack?: () => void
  disabled: boolean
}

function StepFrame({ step, onBack, disabled }: StepFrameProps) {
  const { t, i18n } = useTranslation(['journey', 'skills'])
  const hasSkills = featureFlags.skills()
  const number = personSetupSteps[step]
  const total = personSetupSteps[hasSkills ? 'start' : 'abilities']
  const label = hasSkills
    ? t('skills:setup.step', {
        n: localizeDigits(number, i18n.language),
        total: localizeDigits(total, i18n.language),
      })
    : t(step === 'who' ? 'setup.stepWho' : 'setup.stepAbilities')
  return (
    <div className="flex flex-col gap-2">
      <div className="flex min-h-9 items-center">
        {onBack && (
          <AppButton
            value={step}
            variant="text"
            size="sm"
            disabled={disabled}
            onClick={onBack}
            className="-ms-3 gap-1"
          >
            <ChevronLeft aria-hidden="true" size={18} className="rtl:-scale-x-100" />
            {t('setup.back')}
          </AppButton>
        )}
        <MutedText className="ms-auto">{label}</MutedText>
      </div>
      <ProgressBar value={number} total={total} aria-label={label} className="h-1" />
    </div>
  )
}
