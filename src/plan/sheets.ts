// These sheets are small, and much alike: they come as one file, when the first of them is opened.
export { FeedbackRatingSheet } from './feedback/FeedbackRatingSheet.tsx'
export { SessionStepDialog } from './session/SessionStepDialog.tsx'
export { TaskStepDialog } from './task/TaskStepDialog.tsx'
export { CentreSheet } from './week/CentreSheet.tsx'
