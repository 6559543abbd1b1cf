import { type Fields, fieldsOf, isRecord, textOf } from '#lib/readers.ts'
import { Interrupted, Lifetime } from '../lifetime.ts'
import type { RemoteProducer } from '../sfu/receiver.ts'
import type { Room } from './room.ts'

const CONSUME_ATTEMPTS = 3
const FIRST_PAUSE_MS = 500

interface Announced extends RemoteProducer {
  /** Its end closes the producer's consumer, or gives up the tries to get one. */
  life: Lifetime
  /** The tries that are running. */
  tries?: Lifetime
}

/** What the others send. The server announces each producer once, so all of them are remembered. */
export function followProducers(room: Room) {
  const { store, sfu, wire } = room
  const state = store.getState
  const announced = new Map<string, Announced>()
  let mediaReady = false
  const producersOf = (userId: string) =>
    [...announced.values()].filter((it) => it.userId === userId)

  function mirrorStreams(): void {
    const remoteScreenStreams = sfu.getRemoteScreenStreams()
    const screenShareUserId = [...remoteScreenStreams.keys()].pop() ?? null
    const remoteStreams = sfu.getUserRemoteStreams()
    store.setState({ remoteStreams, remoteScreenStreams, screenShareUserId })
    state().updateRemoteStreamsKey()
  }

  function keyOf(userId: string, { kind, appData }: Fields): RemoteProducer['key'] {
    if (fieldsOf(appData).source === 'screen') return 'screen'
    if (kind !== 'video') return 'audio'
    // Only where the sender says nothing can a second picture be taken for a screen.
    const hasCamera = producersOf(userId).some(({ key }) => key === 'video')
    return hasCamera && !isRecord(appData) ? 'screen' : 'video'
  }

  function markReceived({ userId, key }: RemoteProducer): void {
    const news = {
      audio: { isProducing: true, isMuted: room.saidMuted.get(userId) ?? false },
      video: { isProducing: true, isVideoOn: true },
      screen: { isScreenSharing: true },
    }
    room.present.add(userId)
    state().addOrUpdateParticipant(userId, news[key])
  }

  async function consumeProducer(producer: Announced): Promise<void> {
    producer.tries?.end()
    const tries = new Lifetime(producer.life)
    producer.tries = tries
    try {
      for (let attempt = 1; !tries.isOver; attempt++) {
        try {
          await sfu.consume(producer, producer.life)
          if (!producer.life.isOver) markReceived(producer)
          return
        } catch (error) {
          if (error instanceof Interrupted || attempt === CONSUME_ATTEMPTS) throw error
          await tries.sleep(wire.clock, FIRST_PAUSE_MS * 2 ** (attempt - 1))
        }
      }
    } catch (error) {
      if (error instanceof Interrupted) return
      const { userId, producerId, key } = producer
      room.log.error('chat', `Could not consume ${key} ${producerId} of ${userId}`, error)
      console.warn('[room-sync:sfu]', `Could not consume ${producerId}`, error)
    } finally {
      tries.end()
    }
  }

  /** Consumes all side by side: one that gets no answer must not keep the others waiting. */
  function flushPendingProducers(): Promise<unknown> {
    mediaReady = true
    return Promise.all([...announced.values()].map(consumeProducer))
  }

  function forget({ producerId, userId, key }: Announced): void {
    announced.delete(producerId)
    if (key === 'screen') state().updateParticipant(userId, { isScreenSharing: false })
    if (producersOf(userId).length > 0) return
    state().updateParticipant(userId, { isProducing: false, isVideoOn: false })
  }

  function remember(producerId: string, userId: string, announcement: Fields): Announced {
    const key = keyOf(userId, announcement)
    for (const older of producersOf(userId)) if (older.key === key) older.life.end()
    const producer = { producerId, userId, key, life: new Lifetime(room.life) }
    announced.set(producerId, producer)
    producer.life.onEnd(() => forget(producer))
    return producer
  }

  room.onUser('room:new-producer', (userId, announcement) => {
    const producerId = textOf(announcement.producerId)
    if (!producerId || userId === room.selfId) return
    room.session.joined()
    const producer = announced.get(producerId) ?? remember(producerId, userId, announcement)
    if (mediaReady && producer.tries?.isOver !== false) void consumeProducer(producer)
  })
  room.on('room:producer-closed', ({ producerId }) => announced.get(textOf(producerId))?.life.end())

  return {
    flushPendingProducers,
    mirrorStreams,
    cleanupUserMedia(userId: string): void {
      for (const producer of producersOf(userId)) producer.life.end()
    },
  }
}
