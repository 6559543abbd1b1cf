import type { types } from 'mediasoup-client'
import { FifoMutex } from '#lib/fifo-mutex.ts'
import { textOf } from '#lib/readers.ts'
import { Lifetime } from '../lifetime.ts'
import { createLine, type MediaLink } from './line.ts'
import type { ProducerKey } from './sender.ts'
import { isAbsentOr, SignalingFailureError, signalRequest } from './signal.ts'

const RESUME_TIMEOUT_MS = 5000

export interface RemoteProducer {
  producerId: string
  userId: string
  key: ProducerKey
}

export interface RemoteEvents {
  /** A stream came or went, or one of its tracks. */
  changed(): void
  /** The receiving transport is new: everything has to be consumed again. */
  restore(): Promise<unknown>
}

/** Other people's sound and pictures, each for as long as it is wanted and its transport lasts. */
export function createReceiver(link: MediaLink, events: RemoteEvents) {
  const { wire, device } = link
  const line = createLine(link, 'recv', events)
  const consumeMutex = new FifoMutex()
  /** Each person's camera and microphone in one stream, by user id. */
  const merged = new Map<string, MediaStream>()
  const screens = new Map<string, MediaStream>()
  const consumed = new Set<string>()

  async function resumeConsumerOnServer(consumerId: string, life: Lifetime): Promise<void> {
    try {
      await signalRequest(wire, life, {
        event: 'room:resume-consumer',
        fields: { consumerId },
        answer: 'room:consumer-resumed',
        accepts: (answer) => isAbsentOr(answer.consumerId, consumerId),
        refusal: {
          event: 'room:consumer-resume-failed',
          accepts: (refusal) => refusal.consumerId === consumerId,
        },
        timeoutMs: RESUME_TIMEOUT_MS,
      })
    } catch (error) {
      if (error instanceof SignalingFailureError) throw error
      if (!life.isOver) console.warn('[sfu]', 'Going on as if resumed', error)
    }
  }

  function show({ producerId, userId, key }: RemoteProducer, track: MediaStreamTrack) {
    const streams = key === 'screen' ? screens : merged
    const stream = streams.get(userId) ?? new MediaStream()
    stream.addTrack(track)
    streams.set(userId, stream)
    consumed.add(producerId)
    return () => {
      consumed.delete(producerId)
      stream.removeTrack(track)
      if (stream.getTracks().length === 0) streams.delete(userId)
      events.changed()
    }
  }

  async function consumeOn(transport: types.Transport, remote: RemoteProducer, life: Lifetime) {
    const { producerId, userId } = remote
    const answer = await signalRequest(wire, life, {
      event: 'room:consume',
      fields: { transportId: transport.id, producerId, rtpCapabilities: device.rtpCapabilities },
      answer: 'room:consumed',
      accepts: (consumer) => consumer.producerId === producerId,
    })
    life.throwIfOver()
    const { kind, rtpParameters } = answer as Partial<types.ConsumerOptions>
    const id = textOf(answer.consumerId) || textOf(answer.id)
    if (!id || !kind || !rtpParameters) {
      throw new Error(`Invalid consume response: missing fields (consumerId=${id}, kind=${kind})`)
    }
    const options = { id, producerId, kind, rtpParameters, appData: { peerId: userId } }
    const close = (consumer: types.Consumer) => consumer.close()
    const consumer = await life.wait(transport.consume(options), close)
    life.onEnd(() => close(consumer))
    consumer.on('trackended', () => life.end())
    if (consumer.paused) consumer.resume()
    await resumeConsumerOnServer(id, life)
    life.throwIfOver()
    life.onEnd(show(remote, consumer.track))
    events.changed()
  }

  return {
    open: line.open,
    /** The consumer is closed when `wanted` ends, at whatever stage. */
    consume: (remote: RemoteProducer, wanted: Lifetime): Promise<void> =>
      wanted.inTurn(consumeMutex, async () => {
        if (consumed.has(remote.producerId)) return
        const opened = await wanted.wait(line.open())
        const life = new Lifetime(wanted, opened.life)
        try {
          await consumeOn(opened.transport, remote, life)
        } catch (error) {
          life.end()
          throw error
        }
      }),
    merged: merged as ReadonlyMap<string, MediaStream>,
    screens: screens as ReadonlyMap<string, MediaStream>,
  }
}
