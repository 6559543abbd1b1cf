import { useCallback, useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { growthKeys } from '#skills/growth/keys.ts'
import { useGrowthLoader } from '#skills/growth/loader.ts'
import { isRefusal } from '#skills/growth/persona.ts'
import { GrowthSkeleton, Loaded } from '#skills/screens.ts'
import { PullToRefresh } from '#ui/screen/PullToRefresh.tsx'
import { useScreenHeader } from '#ui/screen/screen-header.ts'
import { useOpening } from '#ui/screen/use-opening.ts'
import { ReadFailed, RetryNotice } from '#ui/status/ReadFailed.tsx'
import { GivenTaskList } from './GivenTaskList.tsx'
import { type GivenPlans, type GivenTask, givenTasksOf, loadGivenPlans } from './given-tasks.ts'

const load = () => loadGivenPlans(growthKeys.allTasks)

const NO_PLANS: GivenPlans = { clients: [] }

export function PractitionerTasksPage() {
  const { t } = useTranslation('auth', { keyPrefix: 'practitionerTasks' })
  const { t: common } = useTranslation()
  const loading = useGrowthLoader(growthKeys.allTasks, load)
  const { t: given } = useTranslation('skills', { keyPrefix: 'practitioner.given' })
  const { isWhole, hasFailed } = givenTasksOf(loading.data ?? NO_PLANS)
  useScreenHeader({
    title: common('nav.tabs.tasks'),
    // The end of a long list is far away.
    subtitle: !isWhole ? given('onTheirWay') : hasFailed ? given('someFailed') : t('sub'),
  })
  return (
    <main className="flex flex-col">
      <PullToRefresh className="mx-auto w-full max-w-[40rem] flex-1 px-gutter pb-10 pt-2">
        <Loaded {...loading}>
          {(plans) => <TasksOfAll plans={plans} reload={loading.reload} />}
        </Loaded>
      </PullToRefresh>
    </main>
  )
}

function TasksOfAll({ plans, reload }: { plans: GivenPlans; reload: () => unknown }) {
  const { t } = useTranslation('auth', { keyPrefix: 'practitionerTasks' })
  const { t: skills } = useTranslation('skills')
  // The family may have ended the access, and with it goes what they have shown.
  const readAgain = useCallback(
    (failure: unknown) => void (isRefusal(failure) && reload()),
    [reload],
  )
  const { tasks, isWhole, hasFailed } = useMemo(() => givenTasksOf(plans), [plans])
  const hasTasks = tasks.length > 0
  // A plan that comes late would push the others' buttons from under a finger: its tasks stand below them.
  const { opening } = useOpening(hasTasks ? 'tasks' : null, tasks, true)
  const [shown, late] = useMemo(() => {
    const first = new Set(opening?.value.map(({ client }) => client?.id))
    const isFirst = ({ client }: GivenTask) => first.has(client?.id)
    return [tasks.filter(isFirst), tasks.filter((task) => !isFirst(task))]
  }, [tasks, opening])
  if (!hasTasks && hasFailed) {
    return <ReadFailed message={skills('growth.error')} onRetry={reload} />
  }
  if (!hasTasks && !isWhole) return <GrowthSkeleton />
  return (
    <>
      <GivenTaskList
        tasks={shown}
        late={late}
        isWhole={isWhole}
        emptyTitle={t('emptyTitle')}
        emptyBody={t('emptyBody')}
        onFailure={readAgain}
      />
      {isWhole && hasFailed && (
        <RetryNotice onRetry={reload}>{skills('practitioner.given.someFailed')}</RetryNotice>
      )}
    </>
  )
}
