import { isolated } from '#lib/direction-overrides.ts'
import { Badge } from '#ui/controls/Badge.tsx'
import { IfNewest } from '#ui/status/NotNewest.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { practitionerCarePlanItems } from '../../care-plan/practitioner-plan.ts'
import { useGrowthText } from '../../growth/growth-text.ts'
import { growthKeys } from '../../growth/keys.ts'
import { useGrowthLoader } from '../../growth/loader.ts'

/** The tasks that a child was given, once they are read. */
export const useGivenTasks = (childRef: string) =>
  useGrowthLoader(growthKeys.givenTasks(childRef), () => practitionerCarePlanItems.list(childRef))
    .data

interface StepGivenTasksProps {
  childRef: string
  nodeKey: string
}

export function StepGivenTasks({ childRef, nodeKey }: StepGivenTasksProps) {
  const { t } = useGrowthText()
  const tasks = useGivenTasks(childRef)?.filter((task) => task.nodeKey === nodeKey)
  if (!tasks) return null
  if (tasks.length === 0) {
    return (
      <IfNewest of={growthKeys.givenTasks(childRef)}>
        <MutedText>{t('practitioner.tasks.none')}</MutedText>
      </IfNewest>
    )
  }
  return (
    <ul className="divide-y divide-hairline rounded-field border border-hairline px-3.5">
      {tasks.map(({ id, title, status, completion }) => (
        <li key={id} className="grid gap-1 py-2.5 [overflow-wrap:anywhere]">
          <div className="qu-beside items-start">
            <bdi className="font-medium leading-tight">{title}</bdi>
            <Badge tone={status === 'done' ? 'sage' : 'neutral'}>
              {t(`practitioner.tasks.status.${status}`)}
            </Badge>
          </div>
          {completion?.note && (
            <p className="text-small text-text-secondary">
              {t('practitioner.tasks.familyNote', { note: isolated(completion.note) })}
            </p>
          )}
        </li>
      ))}
    </ul>
  )
}
