/**
 * What the client uses of a Socket.IO socket. A test, or a service in the same process, may stand in
 * for the library: it never connects by itself, neither at first nor again.
 */
export interface SocketLike {
  readonly id?: string
  readonly connected: boolean
  /** False once the server has refused the handshake or closed the connection. */
  readonly active: boolean
  /** Presented with the next handshake. */
  auth: unknown
  /** The connection below. Its "ping" is the server's heartbeat. */
  readonly io: { on(event: 'ping', listener: () => void): unknown }
  connect(): unknown
  disconnect(): unknown
  /** Keeps the event until the next connection while there is none. */
  emit(event: string, ...args: unknown[]): unknown
  /**
   * Gives the next emit's callback an error as its first argument when the connection breaks or the time is
   * over. An event that has not gone out by the end of the time never does.
   */
  timeout(delayMs: number): { emit(event: string, ...args: unknown[]): unknown }
  on(event: string, listener: SocketListener): unknown
  /** Removes a listener; without one all listeners of the event, and without an event all there are. */
  off(event?: string, listener?: SocketListener): unknown
}

// biome-ignore lint/suspicious/noExplicitAny: each event has its own arguments, known to its listener
export type SocketListener = (...args: any[]) => void

interface SocketOptions {
  auth: Record<string, unknown>
  query?: Record<string, string>
  transports: ['websocket']
  forceNew: true
  autoConnect: false
  reconnection: false
  /** How long the transport may take to open. */
  timeout: number
}

export type OpenSocket = (address: string, options: SocketOptions) => SocketLike
