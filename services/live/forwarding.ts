/*
 * Relays RTP packets from the people who send media to those who receive it. A producer is one
 * stream arriving on a member's transport, and a consumer is one receiver's copy of it under an
 * ssrc of its own. Three sets hold this state, and closing a transport clears whatever hangs on it
 * from all of them. The link calls back with packets, lost pictures and its own end. A transport
 * must be added before it is connected, because a link is kept only for a transport still in the
 * set.
 */
import type { Ground } from '../ground/ground.ts'
import { openLink } from './link.ts'
import { type Member, type Room, tellAll } from './rooms.ts'
import type { Link } from './webrtc-link.ts'

export const CODECS = {
  audio: {
    kind: 'audio',
    mimeType: 'audio/opus',
    preferredPayloadType: 111,
    clockRate: 48_000,
    channels: 2,
  },
  video: {
    kind: 'video',
    mimeType: 'video/VP8',
    preferredPayloadType: 96,
    clockRate: 90_000,
    rtcpFeedback: [{ type: 'nack', parameter: 'pli' }],
    // In kbit/s. Nobody reports on the bandwidth here, so a sender stays where it starts.
    parameters: { 'x-google-start-bitrate': 1000 },
  },
} as const

/** Where an RTP packet names its stream, and the bit that shares a byte with its payload type. */
const SSRC_OFFSET = 8
const MARKER_BIT = 0x80

export type MediaKind = keyof typeof CODECS
export type Direction = 'send' | 'recv'

export interface Transport {
  id: string
  member: Member
  direction: Direction
  /** Absent while it is being opened. */
  link?: Link
}

export interface Producer {
  id: string
  transport: Transport
  kind: MediaKind
  /**
   * The number the sender writes into its packets. It is matched together with the transport, so
   * two senders may use the same one.
   */
  ssrc: number
  appData?: object
}

interface Consumer {
  id: string
  transport: Transport
  producer: Producer
  ssrc: number
  /**
   * Starts false, and until it is set no packet is forwarded to this consumer.
   */
  isResumed: boolean
}

export const announcementOf = ({ id, transport, kind, appData }: Producer) => ({
  producerId: id,
  userId: transport.member.uid,
  kind,
  appData,
})

/** Whose sound and pictures go where. */
export function createForwarding({ random, settings }: Ground) {
  const transports = new Set<Transport>()
  const producers = new Set<Producer>()
  const consumers = new Set<Consumer>()
  /** The people whose media the network does not carry. */
  const cutOff = new Set<string>()
  // Raised before use, so the first consumer gets 100001 and no two consumers share a number.
  let lastSsrc = 100_000

  const transportsOf = (member: Member) => [...transports].filter((each) => each.member === member)

  function closeProducer(producer: Producer): void {
    producers.delete(producer)
    for (const consumer of consumers) if (consumer.producer === producer) consumers.delete(consumer)
    const { member } = producer.transport
    const closed = { producerId: producer.id, userId: member.uid }
    tellAll(member.room, 'room:producer-closed', closed, member)
  }

  function closeTransport(transport: Transport): void {
    // Goes first, so that a connect still waiting for its link finds the transport gone. A second
    // call finds no producers left and announces nothing.
    transports.delete(transport)
    for (const each of producers) if (each.transport === transport) closeProducer(each)
    for (const each of consumers) if (each.transport === transport) consumers.delete(each)
    transport.link?.close()
  }

  /** A transport that was closed while the network was cut never says so: its successor does. */
  function addTransport(member: Member, direction: Direction): Transport {
    for (const old of transportsOf(member)) if (old.direction === direction) closeTransport(old)
    const transport = { id: random.id(), member, direction }
    transports.add(transport)
    return transport
  }

  function forward(from: Transport, packet: Buffer): void {
    // Read before the loop, as is the marker, because the loop overwrites both places in this same
    // buffer.
    const ssrc = packet.readUInt32BE(SSRC_OFFSET)
    const marker = packet.readUInt8(1) & MARKER_BIT
    for (const consumer of consumers) {
      const { producer } = consumer
      if (!consumer.isResumed || producer.transport !== from || producer.ssrc !== ssrc) continue
      // Keeps the marker and replaces the sender's payload type with ours. A video byte of 0xE4
      // (marker, type 100) gives 0x80, and 0x80 | 96 is 0xE0.
      packet.writeUInt8(marker | CODECS[producer.kind].preferredPayloadType, 1)
      packet.writeUInt32BE(consumer.ssrc, SSRC_OFFSET)
      // All consumers share one buffer, so a link must be done with it when this call returns.
      consumer.transport.link?.sendRtp(packet)
    }
  }

  function requestKeyFrames(receiver: Transport): void {
    for (const { transport, producer } of consumers) {
      // The report's own ssrc is not passed on, so every video sender feeding this receiver is
      // asked, even for consumers not yet resumed.
      if (transport !== receiver || producer.kind !== 'video') continue
      producer.transport.link?.requestKeyFrame(producer.ssrc)
    }
  }

  /** Gives nothing when the member has left meanwhile, or asked for a newer one. */
  async function connect(transport: Transport): Promise<Link | undefined> {
    const link = await openLink(
      {
        onRtp: (packet) => forward(transport, packet),
        onPictureLoss: () => requestKeyFrames(transport),
        onClose: () => closeTransport(transport),
        // Asked anew for each packet, so a change to cutOff takes effect on links already open.
        isCut: () => cutOff.has(transport.member.uid),
      },
      settings.mediaHosts,
    )
    // If the transport was closed during the wait, closeTransport had no link to close, and this
    // one would keep its socket open.
    if (transports.has(transport)) transport.link = link
    else link.close()
    return transport.link
  }

  function produce(given: Omit<Producer, 'id'>): Producer {
    const producer = { id: random.id(), ...given }
    const { member } = given.transport
    producers.add(producer)
    tellAll(member.room, 'room:new-producer', announcementOf(producer), member)
    return producer
  }

  function consume(transport: Transport, producer: Producer): Consumer {
    const consumer = { id: random.id(), transport, producer, ssrc: ++lastSsrc, isResumed: false }
    consumers.add(consumer)
    return consumer
  }

  return {
    cutOff,
    addTransport,
    connect,
    produce,
    consume,
    closeProducer,
    transportsOf,
    producersIn: (room: Room) =>
      [...producers].filter((each) => each.transport.member.room === room),
    producersOf: (member: Member) =>
      [...producers].filter((each) => each.transport.member === member),
    consumersOf: (member: Member) =>
      [...consumers].filter((each) => each.transport.member === member),

    release(member: Member): void {
      for (const transport of transportsOf(member)) closeTransport(transport)
    },

    close(): void {
      for (const transport of transports) closeTransport(transport)
    },
  }
}

export type Forwarding = ReturnType<typeof createForwarding>
