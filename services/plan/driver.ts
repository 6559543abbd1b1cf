import type { Ground } from '../ground/ground.ts'
import type { DriverTools } from '../ground/service.ts'
import { createSkillsAccess } from '../skills/access.ts'
import { childNamed } from '../skills/driver.ts'
import { createEvents } from '../skills/events.ts'
import { createCareItems, type NewTask } from './care-items.ts'
import { addPicture, seedProgress, type ToolName, taskFrom } from './seed/tasks.ts'

export function createPlanDriver(ground: Ground, tools: DriverTools) {
  const access = createSkillsAccess(ground)
  const items = createCareItems(ground)

  /** The tasks of a child, who is named by the number of a guardian or by its reference. */
  function tasks(who: string) {
    const childRef = childNamed(ground, tools, who)
    return {
      /** The oldest first. */
      all: () => items.of(childRef),
      /** From one of the step's tools; the result is the task's id. */
      give(
        practitionerPhone: string,
        nodeKey: string,
        { tool, ...own }: Partial<NewTask> & { tool?: ToolName } = {},
      ): string {
        const task = { ...taskFrom(ground, nodeKey, tool), ...own }
        return items.give(childRef, tools.person(practitionerPhone).uid, task)
      },
      complete: items.complete,
      addPicture: (taskId: string) => addPicture(ground, childRef, taskId),
      markSeen: items.markSeen,
      /** As while the connection of whoever gave it rests. */
      pause: (taskId: string) =>
        void ground.db.run('UPDATE planItems SET paused = 1 WHERE id = ?', taskId),
    }
  }

  /** Gives a past to each client of this practitioner who has neither entries nor tasks. */
  function fillGrowth(practitionerPhone: string): void {
    const { uid } = tools.person(practitionerPhone)
    const events = createEvents(ground)
    const untouched = access
      .childRefsOf({ uid, apc: 'practitioner' })
      .filter((one) => events.of(access.profileOf(one).id).length + items.of(one).length === 0)
    for (const [index, childRef] of untouched.entries()) seedProgress(ground, childRef, uid, index)
  }

  return { tasks, fillGrowth }
}
