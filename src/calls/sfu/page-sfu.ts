import { systemClock } from '#core/page/clock.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { conversationSocket } from '#realtime/sockets/page-sockets.ts'
import { SfuClient } from './client.ts'
import { createDevice } from './library.ts'
import { sfuTransportStates } from './transport-health.ts'

export const sfuClient = new SfuClient({
  socket: conversationSocket,
  clock: systemClock,
  health: sfuTransportStates,
  createDevice,
})

// A relay's password is given to one person.
onSignOut('stores', () => sfuClient.setIceServers([]))
