/*
 * Plays whole room conversations against a lab running in this process, with a fake clock in place
 * of real waiting. Each client emits an event, lets the clock settle and returns what its socket
 * has heard since it was last asked. The expected lists are compared with toMatchObject, which
 * ignores extra fields but not extra events, so they also prove that nothing else was sent. The
 * shared room variable is read at each emit, so a test can move its clients by assigning it.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createLab, type Lab } from '../lab.ts'
import { deviceOf } from '../testing/device.ts'
import { createFakeClock, type FakeClock } from '../testing/fake-clock.ts'
import { AMIR, ELHAM, MARYAM, SARA } from '../testing/people.ts'

/**
 * Split at any whitespace, line breaks included, then prefixed: joined becomes room:joined.
 */
const EVENTS = `joined error participants participant-joined participant-left participant-blocked
  new-producer producer-closed transport-created produced consumed consumer-resumed
  consumer-resume-failed`
  .split(/\s+/)
  .map((name) => `room:${name}`)

let clock: FakeClock
let lab: Lab
/** Maryam owns it. */
let room: string

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
  room = lab.driver.group('همراهان نیکا')
})

afterEach(() => {
  lab.close()
  // Any complaint the lab has gathered fails the test, even when its own expectations held.
  expect(lab.complaints).toEqual([])
})

function clientOf(phone: string, address?: string) {
  const device = deviceOf(lab, phone)
  const { socket, take } = device.listen(EVENTS, address)

  /** Gives all that was heard since the last time. */
  async function say(event: string, fields: object = {}) {
    // The fields come last, so a test could name another conversation than the current room.
    socket.emit(`room:${event}`, { conversationId: room, ...fields })
    await clock.settle()
    return take()
  }

  // Takes the last event heard, as older ones may still be waiting. Gives undefined when there was
  // no answer, which some tests expect.
  const transport = async (direction: string): Promise<string> =>
    (await say('create-transport', { direction })).at(-1)?.id

  return { uid: device.uid, say, transport, take }
}

const named = (...names: string[]) => names.map((name) => ({ event: `room:${name}` }))

it('announces what runs to a newcomer, and closes it with the transport that carried it', async () => {
  const [maryam, amir] = [clientOf(MARYAM), clientOf(AMIR)]
  await maryam.say('join')
  const sending = { kind: 'video', rtpParameters: {}, appData: { source: 'screen' } }
  const transportId = await maryam.transport('send')
  const { producerId } = (await maryam.say('produce', { transportId, ...sending }))[0] ?? {}
  expect(await amir.say('join')).toMatchObject([
    { participants: [{ userId: maryam.uid, role: 'host' }, { userId: amir.uid }] },
    { event: 'room:joined', conversationId: room },
    { event: 'room:new-producer', producerId, userId: maryam.uid, appData: sending.appData },
  ])
  const consuming = { transportId: await amir.transport('recv'), producerId, rtpCapabilities: {} }
  const { consumerId } = (await amir.say('consume', consuming))[0] ?? {}
  // Spoils one attempt: the loop below expects the first resume to fail and the same request to
  // succeed the second time.
  lab.driver.failResume(AMIR)
  for (const answer of ['consumer-resume-failed', 'consumer-resumed']) {
    expect(await amir.say('resume-consumer', { consumerId })).toMatchObject(named(answer))
  }

  expect(await amir.say('produce', { transportId, ...sending }), "another's transport").toEqual([])
  // Amir does not own this producer, so his consumer must still be there afterwards.
  await amir.say('close-producer', { producerId })
  expect(lab.driver.peopleInRoom(room)[1]?.consumes).toMatchObject([
    { producerId, isResumed: true },
  ])
  // A second transport in the same direction closes the first, and with it the producer and Amir's
  // consumer.
  await maryam.transport('send')
  expect(amir.take()).toMatchObject([{ event: 'room:producer-closed', producerId }])
  expect(lab.driver.peopleInRoom(room)).toMatchObject([{ transports: ['send'] }, { consumes: [] }])
})

it('keeps the place of a broken socket for ten seconds, counted from its last break', async () => {
  const maryam = clientOf(MARYAM)
  await maryam.say('join')
  await clientOf(AMIR).say('join')
  maryam.take()
  lab.driver.dropRoomSocket(AMIR)
  await clock.advance(9000)
  const back = clientOf(AMIR)
  // The new socket belongs to the same person, but a member is found only by the connection that
  // joined.
  expect(await back.transport('send'), 'before it joins again').toBeUndefined()
  await back.say('join')
  lab.driver.dropRoomSocket(AMIR)
  // The first grace would have run out 1000 ms into this wait. Hearing nothing up to 9999 shows
  // that it no longer counts, and the next millisecond completes the second one.
  await clock.advance(9999)
  expect(maryam.take()).toEqual([])
  await clock.advance(1)
  expect(maryam.take()).toMatchObject(named('participant-left'))
})

it('lets only members in, only hosts moderate, and nobody back who is blocked', async () => {
  expect(await clientOf(ELHAM).say('join')).toMatchObject([{ code: 'ROOM_NOT_FOUND' }])
  const maryam = lab.driver.enterRoom(MARYAM, room)
  const sara = clientOf(SARA)
  await sara.say('join')
  const host = { userId: lab.driver.person(MARYAM).uid }
  // Sara is a listener here. Naming the host also makes lowering a hand an act upon somebody else,
  // which needs a co-host.
  for (const event of ['lower-hand', 'remove-participant', 'block-participant', 'add-cohost']) {
    expect(await sara.say(event, host), event).toMatchObject([{ code: 'FORBIDDEN' }])
  }
  maryam.act('room:add-cohost', { userId: sara.uid })
  // Now a co-host, Sara still may not mute a host or end the room.
  expect(await sara.say('mute', { ...host, mute: true })).toMatchObject([{ code: 'FORBIDDEN' }])
  expect(await sara.say('terminate')).toMatchObject([{ code: 'FORBIDDEN' }])
  maryam.act('room:block-participant', { userId: sara.uid })
  // The first event was heard when the block fell, and the second answers this attempt to join.
  expect(await sara.say('join')).toMatchObject([
    { event: 'room:participant-blocked' },
    { code: 'UNAUTHORIZED' },
  ])
  maryam.act('chat:unblock-user', { userId: sara.uid })
  expect(await sara.say('join')).toMatchObject(named('participants', 'joined'))
})

it.each(['conference', 'call'])(
  'puts out of a %s whoever is removed from its group',
  async (kind) => {
    // Kept apart, because a call has a room id of its own while the removal below names the group.
    const group = room
    const sara = clientOf(SARA)
    if (kind === 'call') {
      const call = lab.driver.onPhone(MARYAM).place(group)
      lab.driver.onPhone(SARA).accept(call.callId)
      room = call.roomId
    }
    lab.driver.enterRoom(MARYAM, room).produce('audio')
    await sara.say('join')
    await sara.transport('recv')
    const owner = { uid: lab.driver.person(MARYAM).uid, apc: 'family' } as const
    lab.sockets.act('/chat-v2', owner, 'chat:remove-user', {
      conversationId: group,
      userId: sara.uid,
    })
    await clock.settle()
    // One error and nothing more: Sara is not also told of her own leaving.
    expect(sara.take()).toMatchObject([
      { event: 'room:error', code: expect.stringMatching(/^ROOM_/) },
    ])
    expect(lab.driver.peopleInRoom(room)).toHaveLength(1)
  },
)

it('sends people after a room that has moved, where they meet again', async () => {
  const maryam = clientOf(MARYAM)
  await maryam.say('join')
  lab.driver.moveRooms()
  const [redirect] = await clientOf(AMIR).say('join')
  expect(redirect).toMatchObject({ code: 'ROOM_ON_OTHER_NODE' })
  // Maryam asked for nothing, yet gets the same redirect as Amir did.
  expect(maryam.take()).toEqual([redirect])
  for (const phone of [MARYAM, AMIR]) await clientOf(phone, redirect?.endpointUrl).say('join')
  // Twice the grace of ten seconds, so a leftover absence from the old sockets would have removed
  // them by now.
  await clock.advance(20_000)
  const moved = { isAway: false, isOnSecondNode: true }
  expect(lab.driver.peopleInRoom(room)).toMatchObject([moved, moved])
})

it('swallows and delays the events that answer, and only those', async () => {
  const [maryam, amir] = [clientOf(MARYAM), clientOf(AMIR)]
  await maryam.say('join')
  lab.driver.fault({ event: 'room:join', lose: 'answer' })
  lab.driver.fault({ event: 'room:create-transport', delay: 3000 })
  expect(await amir.say('join')).toEqual([])
  // Only the answer was lost. The join itself took effect, as Maryam hears.
  expect(maryam.take()).toMatchObject(named('participant-joined'))
  // Nothing has come yet, since settling does not move the clock by the 3000 ms of the delay.
  expect(await amir.transport('recv')).toBeUndefined()
  await clock.advance(3000)
  expect(amir.take()).toMatchObject(named('transport-created'))
})
