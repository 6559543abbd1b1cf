import { systemClock } from '#core/page/clock.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { conversationSocket } from '#realtime/sockets/page-sockets.ts'
import { SfuClient } from './client.ts'
import { createDevice } from './library.ts'
import { fetchTurnCredentials } from './relay.ts'
import { sfuTransportStates } from './transport-health.ts'

export const sfuClient = new SfuClient({
  socket: conversationSocket,
  clock: systemClock,
  health: sfuTransportStates,
  createDevice,
})

/** Fetches a relay while the socket connects, for whoever joins without an invitation that brought one. */
export async function fetchRelay(): Promise<void> {
  const isSamePerson = samePersonCheck()
  const turn = await fetchTurnCredentials()
  if (turn && isSamePerson()) sfuClient.setIceServers([turn])
}

// A relay's password is given to one person.
onSignOut('stores', () => sfuClient.setIceServers([]))
