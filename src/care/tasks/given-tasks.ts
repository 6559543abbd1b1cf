import { systemClock, wait } from '#core/page/clock.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import type { SkillsProfile } from '#skills/api/records.ts'
import { practitionerCarePlanItems } from '#skills/care-plan/practitioner-plan.ts'
import type { CarePlanItem } from '#skills/care-plan/records.ts'
import { listPractitionerClients } from '../clients/clients.ts'
import { laterFirst } from '../clients/order.ts'

export interface GivenTask {
  item: CarePlanItem
  /** Null in a list that is about one child. */
  client: SkillsProfile | null
}

export async function loadTasksOf(
  childRef: string,
  client: SkillsProfile | null = null,
): Promise<GivenTask[]> {
  return (await practitionerCarePlanItems.list(childRef)).map((item) => ({ item, client }))
}

/** How long the plans that have come wait for the others: one silent service must not hold up the page. */
const PATIENCE_MS = 3000

/** The tasks of all clients. A child whose plan cannot be read is left out, unless that leaves no task. */
export async function loadGivenTasks(): Promise<GivenTask[]> {
  const isSamePerson = samePersonCheck()
  const clients = await listPractitionerClients()
  if (!isSamePerson()) return []
  const plans = new Map<SkillsProfile, GivenTask[]>()
  const tasks = () => clients.flatMap((client) => plans.get(client) ?? [])
  let hasSome: () => void = () => {}
  const patience = new Promise<void>((resolve) => {
    hasSome = () => void wait(systemClock, PATIENCE_MS).then(resolve)
  })
  const reads = clients.flatMap((client) => {
    if (!client.subjectRef) return []
    return loadTasksOf(client.subjectRef, client).then((given) => {
      plans.set(client, given)
      if (given.length > 0) hasSome()
    })
  })
  const outcomes: PromiseSettledResult<void>[] = await Promise.race([
    Promise.allSettled(reads),
    patience.then(() => []),
  ])
  const failed = outcomes.find((one) => one.status === 'rejected')
  // An outage must not look like an empty list, or the tasks would be given again.
  if (failed && tasks().length === 0) throw failed.reason
  return tasks()
}

/** Whatever is not done is open, also when nobody looks after it any more. */
export function groupGivenTasks(tasks: readonly GivenTask[]) {
  const group = (isDone: boolean, timeOf: (item: CarePlanItem) => string) =>
    tasks
      .filter(({ item }) => (item.status === 'done') === isDone)
      .sort((one, other) => laterFirst(timeOf(one.item), timeOf(other.item)))
  return {
    done: group(true, ({ completion }) => completion?.at ?? ''),
    open: group(false, ({ createdAt }) => createdAt),
  }
}
