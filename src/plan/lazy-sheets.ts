import { lazyPart } from '#ui/screen/lazy-part.ts'

const sheets = () => import('./sheets.ts')

/** These sheets have no `open`: each is open for as long as it is drawn. */
const wish = ({ onClose }: { onClose(): void }) => ({ isOpen: true, close: onClose })

export const SessionStepDialog = lazyPart(() => sheets().then((m) => m.SessionStepDialog), wish)
export const TaskStepDialog = lazyPart(() => sheets().then((m) => m.TaskStepDialog), wish)
export const CentreSheet = lazyPart(() => sheets().then((m) => m.CentreSheet), wish)
export const FeedbackRatingSheet = lazyPart(() => sheets().then((m) => m.FeedbackRatingSheet), wish)
