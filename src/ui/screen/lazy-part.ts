import { type ComponentType, lazy } from 'react'
import { untilFetched } from '#core/page/next-chance.ts'

/**
 * A part of the page in a file of its own. React's `lazy` fails for good when the file does not come
 * at once: a menu would stay dead until the page is loaded anew. This one asks again.
 */
export function lazyPart<Props>(fetchPart: () => Promise<ComponentType<Props>>) {
  return lazy(async () => ({ default: await untilFetched(fetchPart) }))
}
