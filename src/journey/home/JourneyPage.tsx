import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { journeyApi } from '#account/child/journey-api.ts'
import type { Person } from '#account/child/records.ts'
import { AT_ONCE } from '#core/cache/at-once.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { clearJourneyResume, isJourneyResume } from '#core/shell-state/journey-resume.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { JourneyIcon } from '#ui/icons/JourneyIcon.tsx'
import { StatePanel } from '#ui/status/StatePanel.tsx'
import { withPerson } from '../person.ts'
import { PersonSetupWizard } from '../setup/PersonSetupWizard.tsx'
import { NEW_CHILD, typedChildren } from '../setup/typed-child.ts'
import { JourneyHome } from './JourneyHome.tsx'
import '#journey/texts.ts'

const queryKey = queryKeys.journey.persons()

export function JourneyPage({ today = false }: { today?: boolean }) {
  const cache = useQueryClient()
  const { data, isFetching, refetch } = useQuery({
    ...AT_ONCE,
    queryKey,
    queryFn: journeyApi.myPersons,
    // Whatever stands behind it, such as whom a host can call, opens also where the service fails later.
    gcTime: Number.POSITIVE_INFINITY,
  })
  const person = data?.[0]

  /** Keeps the wizard once it was begun until its own end, though a read may find a child before. */
  const [setup, setSetup] = useState<{ resume?: Person } | null>(null)
  if (person && !setup && isJourneyResume(person.id)) setSetup({ resume: person })
  const resume = setup?.resume
  useEffect(() => {
    if (resume) clearJourneyResume()
  }, [resume])

  // Once a child is set up, on whichever device, no form is left that could show what was typed here.
  const isSetUp = person !== undefined && !setup
  useEffect(() => (isSetUp ? typedChildren.discard(NEW_CHILD) : undefined), [isSetUp])

  function keep(changed: Person) {
    cache.setQueryData<Person[]>(queryKey, (held) => held && withPerson(held, changed))
    // Also ends a read that set out earlier, and would bring back what was before.
    void cache.invalidateQueries({ queryKey })
  }

  if (!data) return <JourneyStatusPanel onRetry={isFetching ? undefined : () => void refetch()} />
  return isSetUp ? (
    <JourneyHome key={person.id} person={person} today={today} onPersonChanged={keep} />
  ) : (
    <PersonSetupWizard
      key={resume?.id}
      resume={resume}
      onBegun={() => setSetup({})}
      onComplete={(completed) => {
        clearJourneyResume()
        keep(completed)
        setSetup(null)
      }}
    />
  )
}

/** Says that the read has failed if there is an `onRetry`, and else that it goes on. */
function JourneyStatusPanel({ onRetry }: { onRetry?: () => void }) {
  const { t } = useTranslation('journey')
  return (
    <main className="grid place-items-center">
      <StatePanel
        role={onRetry ? 'alert' : 'status'}
        icon={<JourneyIcon />}
        title={t(onRetry ? 'error.load' : 'loading')}
        action={onRetry && <AppButton onClick={onRetry}>{t('error.retry')}</AppButton>}
      />
    </main>
  )
}
