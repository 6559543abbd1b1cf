import { skillsApi } from '../api/skills-api.ts'
import { carePlanItems } from '../care-plan/plan-api.ts'
import { useGrowthLoader } from '../growth/loader.ts'
import { GrowthLoadFailed, GrowthSkeleton } from '../growth/Widgets.tsx'
import { type HomePlanProps, HomePlanSection } from './HomePlanSection.tsx'

/** The whole home plan. */
export function PlanTab({ version = 0, ...props }: HomePlanProps & { version?: number }) {
  const { personId, profileId } = props
  const { state, reload } = useGrowthLoader(
    () =>
      Promise.all([
        skillsApi.plan(profileId),
        carePlanItems.list(personId).catch(() => 'error' as const),
        skillsApi.state(profileId).catch(() => null),
      ]),
    [personId, profileId],
    version,
  )
  if (state.status === 'loading') return <GrowthSkeleton count={3} />
  if (state.status === 'error') return <GrowthLoadFailed onRetry={reload} />

  const [practices, care, steps] = state.data
  const onChanged = () => reload({ quiet: true })
  return (
    <div className="grid grid-cols-1 gap-4">
      {state.stale && <GrowthLoadFailed onRetry={onChanged} />}
      <HomePlanSection
        {...props}
        {...{ practices, care, onChanged }}
        nodes={steps?.nodes}
        compact={false}
      />
    </div>
  )
}
