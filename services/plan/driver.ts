import type { Ground } from '../ground/ground.ts'
import type { DriverTools } from '../ground/service.ts'
import { childNamed } from '../skills/driver.ts'
import { createCareItems, type NewTask } from './care-items.ts'
import { addPicture, type ToolName, taskFrom } from './seed/tasks.ts'

export function createPlanDriver(ground: Ground, tools: DriverTools) {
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
      /** As while the connection of whoever gave it rests. */
      pause: (taskId: string) =>
        void ground.db.run('UPDATE planItems SET paused = 1 WHERE id = ?', taskId),
    }
  }

  return { tasks }
}
