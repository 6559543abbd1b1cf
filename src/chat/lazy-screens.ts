/*
 * Wraps a named export of a dynamically imported module as a lazy part.
 */
import { lazyPart } from '#ui/screen/lazy-part.ts'

export const GroupDetailsSheet = lazyPart(() =>
  import('./window/ChatSheets.tsx').then((m) => m.GroupDetailsSheet),
)
