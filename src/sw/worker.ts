// The service worker of a built client: `/sw.js`.
import './push-worker.ts'
import { answerFor, dropOlderCaches, precache } from './offline.ts'

declare const self: ServiceWorkerGlobalScope

// The argument is true only while no worker is active yet, as on a first install.
self.addEventListener('install', (event) => event.waitUntil(precache(!self.registration.active)))
self.addEventListener('activate', (event) => event.waitUntil(dropOlderCaches()))
self.addEventListener('fetch', (event) => {
  const answer = answerFor(event)
  // Without an answer, the browser loads the request itself.
  if (answer) event.respondWith(answer)
})
