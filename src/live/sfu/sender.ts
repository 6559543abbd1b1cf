import type { types } from 'mediasoup-client'
import { FifoMutex } from '#lib/fifo-mutex.ts'
import { textOf } from '#lib/readers.ts'
import { Interrupted } from '../lifetime.ts'
import { createLine, type MediaLink, type OpenTransport } from './line.ts'
import { isAbsentOr, listen, signalRequest, tell } from './signal.ts'

export type ProducerKey = 'audio' | 'video' | 'screen'

interface Sent {
  track: MediaStreamTrack
  userId: string
}

/**
 * Makes the producers match what is to be sent. It never switches a track on or off, and never
 * stops one: the tracks are the session's.
 *
 * @param unclosed Gets the producers that the others still believe in when the join ends.
 */
export function createSender(link: MediaLink, unclosed: Set<string>) {
  const { wire } = link
  const wanted = new Map<ProducerKey, Sent>()
  const producers = new Map<ProducerKey, types.Producer>()
  /** `room:produced` does not say which request it answers, so there is only ever one. */
  const turns = new FifoMutex()
  let isAsking = false

  const line = createLine(link, 'send', {
    made,
    restore: () => Promise.allSettled([...wanted.keys()].map(match)),
  })

  function announceEnd(producerId: string): void {
    unclosed.delete(producerId)
    tell(wire, 'room:close-producer', { producerId })
  }

  function made({ transport, life }: OpenTransport): void {
    // Or the others would take the new camera for a second picture.
    for (const producerId of [...unclosed]) announceEnd(producerId)
    life.onEnd(() => {
      producers.clear()
      isAsking = false
    })
    transport.on('produce', async ({ kind, rtpParameters, appData }, done, failed) => {
      isAsking = !life.isOver
      try {
        const { producerId } = await signalRequest(wire, life, {
          event: 'room:produce',
          fields: { transportId: transport.id, kind, rtpParameters, appData },
          answer: 'room:produced',
        })
        life.throwIfOver()
        isAsking = false
        unclosed.add(textOf(producerId))
        done({ id: textOf(producerId) })
      } catch (error) {
        // The transport goes too: on it the answer could still come, and be taken for the next one's.
        life.end(error as Error)
        failed(error as Error)
      }
    })
  }

  listen(wire, link.life, 'room:produced', ({ conversationId, producerId }) => {
    if (!isAsking && isAbsentOr(conversationId, wire.conversationId))
      announceEnd(textOf(producerId))
  })

  async function produceNow(key: ProducerKey): Promise<void> {
    const { transport, life } = await line.open()
    life.throwIfOver()
    const sent = wanted.get(key)
    const producer = producers.get(key)
    if (!sent || sent.track.readyState === 'ended' || producer?.track === sent.track) return
    const { track, userId } = sent
    if (producer) {
      await life.wait(producer.replaceTrack({ track }))
      return
    }
    const appData = { kind: track.kind, userId, ...(key === 'screen' && { source: 'screen' }) }
    // With its defaults the library would switch every replaced track on, a muted one too.
    const options = { track, appData, stopTracks: false, disableTrackOnPause: false }
    const produced = await life.wait(transport.produce(options))
    life.throwIfOver()
    producers.set(key, produced)
    if (!wanted.has(key)) stop(key)
  }

  async function match(key: ProducerKey): Promise<void> {
    try {
      await link.life.inTurn(turns, () => produceNow(key))
    } catch (error) {
      // Whatever follows a lost transport sends it again.
      if (error instanceof Interrupted) return
      console.warn('[sfu]', `Could not send ${key}`, error)
      throw error
    }
  }

  function stop(key: ProducerKey): void {
    wanted.delete(key)
    const producer = producers.get(key)
    if (!producer) return
    producers.delete(key)
    producer.close()
    announceEnd(producer.id)
  }

  return {
    open: line.open,
    send(key: ProducerKey, sent: Sent): Promise<void> {
      wanted.set(key, sent)
      return match(key)
    },
    stop,
  }
}
