import { type BlockerFunction, useBlocker } from 'react-router'
import { closeOverlayInsteadOfLeaving } from '#core/navigation/back-stack.ts'

const staysOnPage: BlockerFunction = ({ historyAction }) =>
  historyAction === 'POP' && closeOverlayInsteadOfLeaving()

/**
 * A step back through the browser's history closes what lies above the page before it leaves the
 * page. Draws nothing: the router wakes it at every step of a navigation, and only it.
 */
export function HistorySteps() {
  useBlocker(staysOnPage)
  return null
}
