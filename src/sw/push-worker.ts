// The half of the worker that keeps no files. Under `npm run dev` it is all there is, so that nothing
// stands between a developer and a changed file.
import { openTapped, receivePush } from './push.ts'

declare const self: ServiceWorkerGlobalScope

// No page depends on the version of the worker, so a new one takes over at once.
self.addEventListener('install', () => void self.skipWaiting())
self.addEventListener('activate', (event) => event.waitUntil(self.clients.claim()))

self.addEventListener('push', (event) => event.waitUntil(receivePush(self, event.data?.text())))
self.addEventListener('notificationclick', (event) =>
  event.waitUntil(openTapped(self, event.notification)),
)
