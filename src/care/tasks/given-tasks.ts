import type { QueryKey } from '@tanstack/react-query'
import { queryClient } from '#core/cache/query-client.ts'
import { readWithSides } from '#core/cache/side-reads.ts'
import type { SkillsProfile } from '#skills/api/records.ts'
import { practitionerCarePlanItems } from '#skills/care-plan/practitioner-plan.ts'
import type { CarePlanItem } from '#skills/care-plan/records.ts'
import { isRefusal } from '#skills/growth/persona.ts'
import { listPractitionerClients } from '../clients/clients.ts'
import { inTurn } from '../clients/details.ts'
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

/** By client. One that is missing is still being read. */
type Plans = Partial<Record<`plan of ${string}`, GivenTask[] | 'error'>>

export type GivenPlans = Plans & { clients: readonly SkillsProfile[] }

const planOf = ({ id }: SkillsProfile) => `plan of ${id}` as const

let rounds = 0
/** The newest one that knows whose plans to read: until then the one before it goes on. */
let readingRound = 0

/** The plans of all clients. Those that take long come one by one, into what the page holds by then. */
export async function loadGivenPlans(queryKey: QueryKey): Promise<GivenPlans> {
  const round = ++rounds
  const isWanted = () => readingRound === round && queryClient.getQueryState(queryKey) !== undefined
  const held = (plan: keyof Plans) => queryClient.getQueryData<GivenPlans>(queryKey)?.[plan]
  const clients = await listPractitionerClients()
  readingRound = Math.max(readingRound, round)
  /** What has failed before is on its way again. */
  const begun: Plans = {}
  const plans: Record<string, Promise<GivenTask[] | 'error'>> = {}
  for (const client of clients) {
    const { subjectRef } = client
    if (!subjectRef) continue
    const plan = planOf(client)
    if (held(plan) === 'error') begun[plan] = undefined
    // All at once, those at the end would run into their time limit before they are sent.
    plans[plan] = inTurn(() => loadTasksOf(subjectRef, client), isWanted).catch((failure) => {
      // A newer round reads it again, and nobody waits for this one.
      if (!isWanted()) return new Promise<never>(() => {})
      return isRefusal(failure) ? [] : (held(plan) ?? 'error')
    })
  }
  return readWithSides<GivenPlans, Plans>(
    queryKey,
    Promise.resolve({ ...begun, clients }),
    plans,
    {},
  )
}

/** What is known of the plans. An outage must not look like an empty list, or the tasks would be given again. */
export function givenTasksOf(read: GivenPlans) {
  const plans = read.clients.filter(({ subjectRef }) => subjectRef).map((one) => read[planOf(one)])
  return {
    tasks: plans.flatMap((plan) => (plan && plan !== 'error' ? plan : [])),
    isWhole: !plans.includes(undefined),
    hasFailed: plans.includes('error'),
  }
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
