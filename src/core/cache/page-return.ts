import { shellNavigate } from '../navigation/shell-navigation.ts'
import { queryClient } from './query-client.ts'
import { createResumeRefresher, refreshEverything } from './refresh-everything.ts'

/** Reads everything on screen again when somebody comes back to the page after a while. */
export const pageReturn = createResumeRefresher(() => void refreshEverything(queryClient))

/** Opens what a tapped notification is about, with its news: the page may have shown it long ago. */
export function openTold(path: string): void {
  shellNavigate(path)
  void refreshEverything(queryClient)
}
