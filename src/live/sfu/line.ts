import type { types } from 'mediasoup-client'
import { Interrupted, Lifetime } from '../lifetime.ts'
import { isAbsentOr, type RoomWire, signalRequest } from './signal.ts'
import type { Direction, TransportHealth } from './transport-health.ts'

/** A transport that cannot even be made is not tried again at once. */
const PAUSE_MS = 1000
/** A connection that takes longer mostly never comes: the browser itself says so only after 15 s. */
const SLOW_CONNECTION_MS = 5000
/**
 * After so long without an answer the socket is opened anew: what broke a transport may have left
 * it dead as well, and its heartbeat is missed only after a call has been given up.
 */
const SILENT_SOCKET_MS = 8000

/** What both directions of one join share. */
export interface MediaLink {
  wire: RoomWire
  life: Lifetime
  device: types.Device
  health: TransportHealth
  iceServers(): RTCIceServer[]
}

export interface OpenTransport {
  transport: types.Transport
  /** Ending it gives the transport up, and the line makes another. */
  life: Lifetime
}

interface LineEvents {
  made?(opened: OpenTransport): void
  /** Puts on a new transport what the lost one carried. */
  restore(): Promise<unknown>
}

/** Keeps a transport of one direction for as long as the join lasts, replacing each that fails. */
export function createLine(link: MediaLink, direction: Direction, events: LineEvents) {
  const { wire, device, health } = link
  let current: Promise<OpenTransport> | null = null
  /** A replacement that is still connecting is no good news yet: the network may be gone as before. */
  let isRecovering = false
  /** A transport connects only when it first has something to carry. */
  let isInUse = false

  function report(state: RTCPeerConnectionState): void {
    isRecovering = false
    health.report(direction, state)
  }

  async function make(life: Lifetime): Promise<OpenTransport> {
    const answered = isRecovering
      ? life.after(wire.clock, SILENT_SOCKET_MS, wire.socket.restart)
      : null
    const { id, iceParameters, iceCandidates, dtlsParameters } = await signalRequest(wire, life, {
      event: 'room:create-transport',
      fields: { direction },
      answer: 'room:transport-created',
      accepts: (answer) => isAbsentOr(answer.direction, direction),
    })
    answered?.()
    life.throwIfOver()
    const iceServers = link.iceServers()
    // The library checks each option.
    const options = { id, iceParameters, iceCandidates, dtlsParameters, iceServers }
    const transport = device[direction === 'send' ? 'createSendTransport' : 'createRecvTransport'](
      options as types.TransportOptions,
    )
    life.onEnd(() => transport.close())
    transport.on('connect', ({ dtlsParameters }, done, failed) => {
      isInUse = true
      signalRequest(wire, life, {
        event: 'room:connect-transport',
        fields: { transportId: transport.id, dtlsParameters },
        answer: 'room:transport-connected',
        accepts: (answer) => isAbsentOr(answer.transportId, transport.id),
      }).then(
        () => done(),
        (error) => {
          life.end(error)
          failed(error)
        },
      )
    })
    let settled = () => {}
    transport.on('connectionstatechange', (state) => {
      if (life.isOver) return
      settled()
      if (state === 'failed' || state === 'closed') return life.end()
      if (isRecovering && state !== 'connected') return
      report(state)
      if (state === 'connecting') {
        settled = life.after(wire.clock, SLOW_CONNECTION_MS, () => report('disconnected'))
      }
    })
    events.made?.({ transport, life })
    return { transport, life }
  }

  /** Whoever asks while a transport is being made gets the same one. */
  function open(): Promise<OpenTransport> {
    if (current) return current
    const life = new Lifetime(link.life)
    let wasMade = false
    isInUse = false
    life.onEnd(() => {
      current = null
      if (link.life.isOver) return
      isRecovering = true
      health.report(direction, 'failed')
      link.life.after(wire.clock, wasMade ? 0 : PAUSE_MS, () => void recover())
    })
    current = make(life)
    current.then(
      () => {
        wasMade = true
      },
      (error) => life.end(error),
    )
    return current
  }

  async function recover(): Promise<void> {
    try {
      const { life } = await open()
      await life.wait(events.restore())
      if (!isInUse && !life.isOver) report('new')
    } catch (error) {
      if (!(error instanceof Interrupted)) console.warn('[sfu]', `No ${direction} transport`, error)
    }
  }

  return { open }
}
