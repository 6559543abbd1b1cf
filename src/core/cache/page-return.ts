import { shellNavigate } from '../navigation/shell-navigation.ts'
import { currentAccessToken } from '../session/page-session.ts'
import { queryClient } from './query-client.ts'
import { createResumeRefresher, refreshEverything } from './refresh-everything.ts'

/** Reads everything on screen again when somebody comes back to the page after a while. */
export const pageReturn = createResumeRefresher(() => void refreshEverything(queryClient))

/**
 * Opens what a tapped notification is about, with its news: the page may have shown it long ago. Where nobody's
 * session is kept, it was for somebody who has left, and must not lead the next person.
 */
export function openTold(path: string): void {
  if (!currentAccessToken()) return
  shellNavigate(path)
  void refreshEverything(queryClient)
}
