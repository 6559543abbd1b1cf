// One file for the browser to fetch: the list of tasks brings both panels with it.
import '../../practitioner-texts.ts'

export { AssignTasksPanel } from './AssignTasksPanel.tsx'
export { StepGivenTasks } from './StepGivenTasks.tsx'
export { StepNotePanel } from './StepNotePanel.tsx'
