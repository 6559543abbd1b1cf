import type { MessagePage } from './message-pages.ts'

/** Whether nothing has changed, but that the newest page holds more messages at its end. */
function onlyAddsNewer(before: readonly MessagePage[], after: readonly MessagePage[]): boolean {
  const [known, ...older] = before
  const [newest, ...rest] = after
  return (
    known !== undefined &&
    newest !== undefined &&
    rest.length === older.length &&
    rest.every((page, index) => page === older[index]) &&
    newest.hasMore === known.hasMore &&
    known.orderedIds.every(
      (id, index) => newest.orderedIds[index] === id && newest.byId[id] === known.byId[id],
    )
  )
}

/**
 * What arrives below somebody who moves through older messages waits until they rest. They could not
 * see it, and to draw the list for it would make it stick.
 */
export function createPageHolder(isPassing: () => boolean) {
  let shown: MessagePage[] = []
  let isHolding = false
  return {
    /** What of these pages is to be shown now. */
    show(pages: MessagePage[]): MessagePage[] {
      isHolding = pages !== shown && isPassing() && onlyAddsNewer(shown, pages)
      if (!isHolding) shown = pages
      return shown
    },
    isHolding: () => isHolding,
  }
}
