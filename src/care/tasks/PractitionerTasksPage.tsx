import { useCallback } from 'react'
import { useTranslation } from 'react-i18next'
import { growthKeys } from '#skills/growth/keys.ts'
import { useGrowthLoader } from '#skills/growth/loader.ts'
import { isRefusal } from '#skills/growth/persona.ts'
import { Loaded } from '#skills/screens.ts'
import { PullToRefresh } from '#ui/screen/PullToRefresh.tsx'
import { useScreenHeader } from '#ui/screen/screen-header.ts'
import { GivenTaskList } from './GivenTaskList.tsx'
import { loadGivenTasks } from './given-tasks.ts'

export function PractitionerTasksPage() {
  const { t } = useTranslation('auth', { keyPrefix: 'practitionerTasks' })
  const { t: common } = useTranslation()
  const loading = useGrowthLoader(growthKeys.allTasks, loadGivenTasks)
  const { reload } = loading
  // The family may have ended the access, and with it goes what they have shown.
  const readAgain = useCallback(
    (failure: unknown) => void (isRefusal(failure) && reload()),
    [reload],
  )
  useScreenHeader({ title: common('nav.tabs.tasks'), subtitle: t('sub') })
  return (
    <main className="flex flex-col">
      <PullToRefresh className="mx-auto w-full max-w-[40rem] flex-1 px-gutter pb-10 pt-2">
        <Loaded {...loading}>
          {(tasks) => (
            <GivenTaskList
              tasks={tasks}
              emptyTitle={t('emptyTitle')}
              emptyBody={t('emptyBody')}
              onFailure={readAgain}
            />
          )}
        </Loaded>
      </PullToRefresh>
    </main>
  )
}
