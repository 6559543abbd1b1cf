/** The last state that each direction reported; null without such a transport. */
interface TransportStates {
  send: RTCPeerConnectionState | null
  recv: RTCPeerConnectionState | null
}

export type Direction = keyof TransportStates

export function isTransportDegraded({ send, recv }: TransportStates): boolean {
  return [send, recv].some((state) => state === 'disconnected' || state === 'failed')
}

/** How the two transports are, for whoever tells the user that the connection is bad. */
export class TransportHealth {
  private snapshot: TransportStates = { send: null, recv: null }
  private readonly listeners = new Set<(snapshot: TransportStates) => void>()

  getSnapshot = (): TransportStates => this.snapshot

  subscribe = (listener: (snapshot: TransportStates) => void): (() => void) => {
    this.listeners.add(listener)
    return () => void this.listeners.delete(listener)
  }

  report(direction: Direction, state: RTCPeerConnectionState): void {
    this.show({ ...this.snapshot, [direction]: state })
  }

  reset(): void {
    if (this.snapshot.send || this.snapshot.recv) this.show({ send: null, recv: null })
  }

  private show(snapshot: TransportStates): void {
    this.snapshot = snapshot
    for (const listener of [...this.listeners]) {
      try {
        listener(snapshot)
      } catch (error) {
        console.error('[sfu] Health listener failed', error)
      }
    }
  }
}

export const sfuTransportStates = new TransportHealth()
