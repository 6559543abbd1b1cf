import { notReady } from './not-ready.ts'

/**
 * Every screen that a route shows. Each is a file of its own, which the background fetches right
 * after the first paint: `Name: lazyScreen(() => import('#chat/screens.ts').then((m) => m.Name))`.
 */
export const screens = {
  ...notReady,
}
