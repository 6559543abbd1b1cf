import type { types } from 'mediasoup-client'
import type { Clock } from '#core/page/clock.ts'
import { TRACK_KINDS, type TrackKind, trackOf } from '../capture/tracks.ts'
import { Lifetime } from '../lifetime.ts'
import { createReceiver, type RemoteEvents, type RemoteProducer } from './receiver.ts'
import type { TurnServer } from './relay.ts'
import { createSender } from './sender.ts'
import { type RoomWire, signalRequest } from './signal.ts'
import type { TransportHealth } from './transport-health.ts'

interface SfuParts {
  socket: RoomWire['socket']
  clock: Clock
  health: TransportHealth
  createDevice(): Promise<types.Device>
}

/** The only link to the media server: one join at a time, from `initializeDevice` to `cleanup`. */
export class SfuClient {
  private readonly parts: SfuParts
  private iceServers: RTCIceServer[] = []
  private life = new Lifetime()
  private sender: ReturnType<typeof createSender> | null = null
  private receiver: ReturnType<typeof createReceiver> | null = null
  /** What the room still counts as sent after a `cleanup`: the next join of the same room closes it. */
  private unclosed = { conversationId: '', producerIds: new Set<string>() }

  constructor(parts: SfuParts) {
    this.parts = parts
  }

  /** Counts for every transport that is made from now on. */
  setIceServers(servers: readonly TurnServer[]): void {
    this.iceServers = servers.map(({ urls, username, credential }) => ({
      urls,
      username,
      credential,
    }))
  }

  async initializeDevice(conversationId: string, remote: RemoteEvents): Promise<void> {
    this.cleanup()
    const { life } = this
    const { socket, clock, health, createDevice } = this.parts
    const wire = { socket, clock, conversationId }
    const [device, { rtpCapabilities }] = await Promise.all([
      life.wait(createDevice()),
      signalRequest(wire, life, {
        event: 'room:get-rtp-capabilities',
        answer: 'room:rtp-capabilities',
      }),
    ])
    await life.wait(
      device.load({ routerRtpCapabilities: rtpCapabilities as types.RtpCapabilities }),
    )
    life.throwIfOver()
    if (this.unclosed.conversationId !== conversationId) {
      this.unclosed = { conversationId, producerIds: new Set() }
    }
    const link = { wire, life, device, health, iceServers: () => this.iceServers }
    this.sender = createSender(link, this.unclosed.producerIds)
    this.receiver = createReceiver(link, remote)
  }

  async createSendTransport(): Promise<void> {
    await initialized(this.sender).open()
  }

  async createRecvTransport(): Promise<void> {
    await initialized(this.receiver).open()
  }

  /** Sends the stream as it is now: call it again when it has gained or changed a track. */
  async produce(stream: MediaStream, userId: string): Promise<void> {
    const sender = initialized(this.sender)
    const sending = TRACK_KINDS.flatMap((kind) => {
      const track = trackOf(stream, kind)
      return track ? [sender.send(kind, { track, userId })] : []
    })
    const results = await Promise.allSettled(sending)
    if (results.every(({ status }) => status === 'rejected')) {
      throw new Error('Failed to produce any media tracks')
    }
  }

  /** Stops sending camera and microphone, or one of them; a screen share goes on. */
  stopProducing(kinds: readonly TrackKind[] = TRACK_KINDS): void {
    for (const kind of kinds) this.sender?.stop(kind)
  }

  /** Whether the sending transport is being replaced: the next one sends all that was not stopped. */
  willSendAgain(): boolean {
    return this.parts.health.getSnapshot().send === 'failed'
  }

  async produceScreen(stream: MediaStream, userId: string): Promise<void> {
    const [track] = stream.getVideoTracks()
    if (!track) throw new Error('No video track in screen share stream')
    await initialized(this.sender).send('screen', { track, userId })
  }

  stopScreenShare(): void {
    this.sender?.stop('screen')
  }

  async consume(remote: RemoteProducer, wanted: Lifetime): Promise<void> {
    await initialized(this.receiver).consume(remote, wanted)
  }

  /** Streams by user id; a screen share stands under the id and "-screen". */
  getUserRemoteStreams(): Map<string, MediaStream> {
    const streams = new Map(this.receiver?.merged)
    for (const [userId, stream] of this.getRemoteScreenStreams()) {
      streams.set(`${userId}-screen`, stream)
    }
    return streams
  }

  getRemoteScreenStreams(): Map<string, MediaStream> {
    return new Map(this.receiver?.screens)
  }

  /** Closes the transports and ends every exchange that still waits. Keeps the relay servers. */
  cleanup(): void {
    const { life } = this
    this.life = new Lifetime()
    this.sender = null
    this.receiver = null
    life.end()
    this.parts.health.reset()
  }
}

function initialized<Side>(side: Side | null): Side {
  if (!side) throw new Error('Device not initialized or conversationId missing')
  return side
}
