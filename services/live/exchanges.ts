/*
 * Answers the events by which a member of a live room gets sound and pictures going. A client
 * learns the codecs, creates a transport for one direction, then produces over a `send` transport,
 * or consumes over a `recv` one and resumes the consumer. Transports, producers and consumers are
 * kept by `forwarding`; the only state held here is the count of resumptions that are to fail.
 */
import { forbidden } from '../chat/store.ts'
import { anyRecord, oneOf, optional, type Shape, text } from '../ground/fields.ts'
import { CODECS, type Direction, type Forwarding } from './forwarding.ts'
import { type RoomSignal, roomSignal } from './room-signal.ts'
import type { Member, Rooms } from './rooms.ts'

/**
 * How a client sets up its sound and pictures. These events know no refusal: who is not in the room,
 * or names what is gone or is another's, gets no answer.
 */
export function createExchanges(rooms: Rooms, forwarding: Forwarding) {
  /** By person: how many of their next resumptions fail. */
  const failingResumes = new Map<string, number>()

  // Wraps `roomSignal` so that each handler below runs only for a member of the room. For anybody
  // else it returns undefined without a reply, which is how the silence described above comes
  // about.
  const exchange = <S extends Shape>(
    event: string,
    fields: S,
    answer: (member: Member, signal: RoomSignal<S>) => unknown,
  ) =>
    roomSignal(event, fields, (signal) => {
      const member = rooms.memberAt(signal.roomId, signal.connection)
      return member && answer(member, signal)
    })

  // Looks only among the member's own transports, so another's id finds nothing. Without a
  // `direction` each transport is compared with its own, which always matches.
  const transportOf = (member: Member, id: string, direction?: Direction) =>
    forwarding
      .transportsOf(member)
      .find((each) => each.id === id && each.direction === (direction ?? each.direction))

  const handlers = [
    exchange('room:get-rtp-capabilities', {}, (_member, { reply }) =>
      reply('room:rtp-capabilities', { rtpCapabilities: { codecs: Object.values(CODECS) } }),
    ),

    exchange(
      'room:create-transport',
      { direction: oneOf('send', 'recv') },
      async (member, { body: { direction }, reply }) => {
        const transport = forwarding.addTransport(member, direction)
        const link = await forwarding.connect(transport)
        // Without a link there are no candidates or fingerprint to send, so the client gets no
        // answer.
        if (!link) return
        reply('room:transport-created', {
          direction,
          id: transport.id,
          iceParameters: { usernameFragment: link.ufrag, password: link.password, iceLite: true },
          iceCandidates: link.candidates,
          dtlsParameters: {
            role: 'auto',
            fingerprints: [{ algorithm: 'sha-256', value: link.fingerprint }],
          },
        })
      },
    ),

    // The browser begins to connect only when it has this answer.
    exchange(
      'room:connect-transport',
      { transportId: text(), dtlsParameters: anyRecord },
      (member, { body: { transportId }, reply }) => {
        // The link was made when the transport was created, so all that is checked here is that
        // the transport is the member's, in either direction.
        if (transportOf(member, transportId)) reply('room:transport-connected', { transportId })
      },
    ),

    exchange(
      'room:produce',
      {
        transportId: text(),
        kind: oneOf('audio', 'video'),
        rtpParameters: anyRecord,
        appData: optional(anyRecord),
      },
      (member, { roomId, body: { transportId, kind, rtpParameters, appData }, reply }) => {
        const transport = transportOf(member, transportId, 'send')
        if (!transport) return
        // Only an explicit `false` forbids sending: a keeper without `maySend` lets everybody
        // send. Unlike the silent returns, this one throws.
        if (member.room.keeper.maySend?.(roomId, member.uid, kind) === false) {
          throw forbidden('You may only listen here')
        }
        // `Object` turns missing encodings into an empty object, so the lookup gives NaN instead
        // of throwing.
        const ssrc = Number(Object(rtpParameters.encodings)[0]?.ssrc)
        const producer = forwarding.produce({ transport, kind, ssrc, appData })
        reply('room:produced', { producerId: producer.id })
      },
    ),

    exchange(
      'room:consume',
      { transportId: text(), producerId: text(), rtpCapabilities: anyRecord },
      (member, { body: { transportId, producerId }, reply }) => {
        const transport = transportOf(member, transportId, 'recv')
        // Searched within the member's own room, so a producer of another room cannot be consumed
        // by its id.
        const producer = forwarding.producersIn(member.room).find(({ id }) => id === producerId)
        if (!transport || !producer) return
        const { id: consumerId, ssrc } = forwarding.consume(transport, producer)
        // Capabilities say `preferredPayloadType` where parameters say `payloadType`, so it is
        // renamed; `kind` is taken out because it goes beside the parameters, not into the codec.
        const { kind, preferredPayloadType: payloadType, ...codec } = CODECS[producer.kind]
        reply('room:consumed', {
          consumerId,
          producerId,
          kind,
          rtpParameters: {
            // A browser takes no `mid` twice, and decodes nothing without a `cname`.
            mid: String(ssrc),
            rtcp: { cname: producer.transport.member.uid },
            codecs: [{ ...codec, payloadType }],
            encodings: [{ ssrc }],
          },
        })
      },
    ),

    exchange(
      'room:resume-consumer',
      { consumerId: text() },
      (member, { body: { consumerId }, reply }) => {
        const consumer = forwarding.consumersOf(member).find(({ id }) => id === consumerId)
        const failing = failingResumes.get(member.uid) ?? 0
        // Counted down before the consumer is looked at, so an unknown id uses up a failure too.
        // With 2 set, the first two attempts fail and the third succeeds. Both causes give the
        // same message, so the client cannot tell them apart.
        if (failing > 0) failingResumes.set(member.uid, failing - 1)
        if (!consumer || failing > 0) {
          reply('room:consumer-resume-failed', { consumerId, message: 'Consumer not found' })
          return
        }
        consumer.isResumed = true
        reply('room:consumer-resumed', { consumerId })
      },
    ),

    exchange('room:close-producer', { producerId: text() }, (member, { body }) => {
      // Only the member's own producers can be closed; the caller gets no reply here either way.
      const producer = forwarding.producersOf(member).find(({ id }) => id === body.producerId)
      if (producer) forwarding.closeProducer(producer)
    }),
  ]

  // The map itself is handed out, not a copy, so that failures set from outside count in the
  // handler above.
  return { handlers, failingResumes }
}
