/*
 * Fills the plan with ready-made tasks, pictures and completions, through the same store functions
 * that the routes use but without their checks. The past is made by giving the store a ground
 * whose clock runs some days behind, so whatever it stamps is dated back. One seed writes a fixed
 * story for one child; the other derives a child's history from a variant number, so the same
 * number leads to the same choices.
 */
import { evidencePlaceOf } from '../../attachments/evidence.ts'
import { storeFile } from '../../attachments/store-file.ts'
import type { Ground } from '../../ground/ground.ts'
import { createItems } from '../../journey/items.ts'
import { DRAWINGS } from '../../journey/seed/drawings.ts'
import { createSkillsAccess } from '../../skills/access.ts'
import { mapOf, toolsOf } from '../../skills/map.ts'
import { nikaAndHerPeople, seedSteps } from '../../skills/seed/progress.ts'
import { DAY_MS } from '../../skills/standing.ts'
import { createCareItems, type NewTask } from '../care-items.ts'

export type ToolName = 'play' | 'in_passing' | 'chart' | 'show'

/**
 * A copy that shares everything but the clock, so writes land in the same database. It asks the
 * real clock at each call and keeps its distance as time moves on.
 */
const earlier = (ground: Ground, days: number): Ground => ({
  ...ground,
  clock: { ...ground.clock, now: () => ground.clock.now() - days * DAY_MS },
})

const inDays = ({ clock }: Ground, days: number) =>
  new Date(clock.now() + days * DAY_MS).toISOString()

/**
 * If the step has no such tool, the title is empty and nothing is thrown.
 */
export function taskFrom(ground: Ground, nodeKey: string, tool: ToolName = 'play'): NewTask {
  const toolId = `${nodeKey}.${tool}`
  const title = toolsOf(mapOf(ground).step(nodeKey)).find(({ id }) => id === toolId)?.title ?? ''
  return { nodeKey, toolId, title }
}

/** Adds a drawing to a task as if the family had sent it; the result is its id. */
export function addPicture(ground: Ground, childRef: string, itemId: string, index = 2): string {
  // The remainder keeps an index past the end within the list.
  const bytes = DRAWINGS[index % DRAWINGS.length] ?? DRAWINGS[0]
  const file = { bytes, kind: 'image', mime: 'image/png', name: 'photo.png' }
  const objectId = storeFile(ground, '', evidencePlaceOf(childRef), file)
  return createCareItems(ground).attach(itemId, objectId, 'image').objectId
}

export function seedNikasTasks(ground: Ground): void {
  const { nika, elham } = nikaAndHerPeople(ground)
  const before = (days: number) => createCareItems(earlier(ground, days))

  // Given nine, three and one days ago, in that order, so that the order of insertion agrees with
  // the dates.
  const circles = before(9).give(nika, elham, {
    ...taskFrom(ground, 'fine_motor_5', 'show'),
    instructions: 'اگر نیکا دایره‌ای کشید، حتی نیمه‌کاره، عکسش را برایم بفرستید.',
  })
  addPicture(earlier(ground, 2), nika, circles)
  before(2).complete(circles, 'اول دستش را گرفتم. دایرهٔ آخر را خودش کشید.')
  before(3).give(nika, elham, {
    ...taskFrom(ground, 'dressing_hygiene_3'),
    instructions: 'عکس را هم‌قد نیکا کنار در دستشویی بزنید. هر بار پیش از رفتن، با هم نشانش بدهید.',
    dueAt: inDays(ground, 4),
  })
  before(1).give(nika, elham, taskFrom(ground, 'motor_6'))
}

/**
 * Picked by the variant's remainder: variant 2 records nothing, and variant 4 starts again at the
 * first row.
 */
const DAILY_LIFE = [
  ['schooling_special_school', 'communicates_with_pictures', 'communicates_with_gestures'],
  ['schooling_mainstream_school', 'communicates_with_speech'],
  [],
  ['schooling_none', 'communicates_with_speech', 'communicates_with_gestures'],
]

/**
 * Gives a child whom this practitioner was granted a past: steps, everyday life, and up to three
 * tasks with evidence. Each variant (0, 1, 2 …) has another.
 */
export function seedProgress(ground: Ground, childRef: string, uid: string, variant: number): void {
  const access = createSkillsAccess(ground)
  const profile = access.profileOf(childRef)
  const grant = access.grantOf(childRef, uid)
  if (!grant) throw new Error(`${uid} was not granted ${childRef}`)

  const items = createItems(earlier(ground, 30))
  for (const choiceKey of DAILY_LIFE[variant % DAILY_LIFE.length] ?? []) {
    items.record(profile.child.id, '', { sectionKey: 'daily_life', choiceKey })
  }

  const next = seedSteps(ground, profile, { uid, grant }, variant)
  // The route lets nobody with this level give tasks, so none are seeded; everyday life and steps
  // are already in place.
  if (grant.level === 'read') return
  // Variants 0, 1, 2 and 3 ask for one, two, three and no tasks, then it repeats; a shorter `next`
  // gives fewer.
  for (const [index, step] of next.slice(0, (variant + 1) % 4).entries()) {
    // Turn 0 becomes a finished task with a picture, 1 an open one with a due date, 2 an open one
    // without. Variant 2 runs through 2, 0, 1.
    const turn = (variant + index) % 3
    const task = taskFrom(ground, step.key, turn === 0 ? 'show' : 'play')
    // Between two days ago and four days ahead; variant 1 gives -1, a task that was due yesterday.
    const dueAt = turn === 1 ? inDays(ground, (variant % 7) - 2) : undefined
    const id = createCareItems(earlier(ground, 8 - index)).give(childRef, uid, { ...task, dueAt })
    if (turn > 0) continue
    // One to four days ago, which is after the giving, as that lies six to eight days back.
    const then = earlier(ground, 1 + (variant % 4))
    const tasks = createCareItems(then)
    const picture = addPicture(then, childRef, id, 1 + (variant % 2))
    tasks.complete(id)
    // Variant 5 has turns 2 and 0, so its second task is finished and its picture seen; variant 0
    // leaves its picture unseen.
    if (variant % 2 === 1) tasks.markSeen(picture)
  }
}
