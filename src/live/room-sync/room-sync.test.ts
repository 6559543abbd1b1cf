import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { setLanguage } from '#core/language/language.ts'
import { useUserDirectoryStore } from '#core/people/user-directory.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { SELF } from '../testing/fake-room.ts'
import { createWorld, JOIN_MS, PROFILE_MS, type Screen, type World } from '../testing/world.ts'

let world: World
let screen: Screen

const others = () => world.state().participants.filter(({ userId }) => userId !== SELF)
const about = (event: string, userId: string) => world.room.sendNow(event, { userId })

beforeAll(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  return setLanguage('en', { store: false })
})

beforeEach(async () => {
  useUserDirectoryStore.getState().clearUserDirectory()
  world = createWorld()
  screen = world.open()
  await world.advance(JOIN_MS + PROFILE_MS)
})

afterEach(() => screen.close())

describe('people', () => {
  it('lists somebody blocked until the block is lifted, and not as present after it', () => {
    about('room:participant-joined', 'a')
    about('room:participant-blocked', 'a')
    world.room.sendNow('room:participants', { participants: [{ userId: SELF }] })
    expect(others()).toMatchObject([{ userId: 'a', isBlocked: true }])
    about('chat:user-unblocked', 'a')
    expect(others()).toEqual([])
  })

  const [JOINED, LEFT] = ['room:participant-joined', 'room:participant-left']
  const [joined, left] = ['joined', 'left'].map((did) => `${isolated('Dr a')} ${did} the room`)

  it.each([
    [[JOINED, JOINED], ['Dr a'], [joined]],
    [[JOINED, LEFT, 'chat:user-left'], [], [joined, left]],
    [[JOINED, LEFT, JOINED, LEFT], [], [joined, left, joined, left]],
    [['chat:user-left', 'room:hand-lowered', 'room:participant-muted'], [], []],
  ])('after %j, all before the profile has come, lists %j', async (events, names, said) => {
    for (const event of events) about(event, 'a')
    await world.advance(PROFILE_MS)
    expect([others().map(({ name }) => name), world.said]).toEqual([names, said])
  })

  it('asks once for a crowd', async () => {
    for (let guest = 0; guest < 100; guest++) about(JOINED, `guest-${guest}`)
    await world.advance(PROFILE_MS)
    expect(others().filter(({ name }) => name.startsWith('Dr '))).toHaveLength(100)
    expect(world.http.post).toHaveBeenCalledOnce()
  })

  it('lists, names and mentions a stream of arrivals in a few steps', async () => {
    const lists = new Set<unknown>()
    world.store.subscribe(({ participants }) => lists.add(participants))
    for (let guest = 0; guest < 200; guest++) {
      about(JOINED, `guest-${guest}`)
      await world.advance(25)
    }
    world.room.sendNow('room:participant-muted', { userId: 'guest-199', muted: true })
    await world.advance(5000)
    expect(others().filter(({ name }) => name.startsWith('Dr '))).toHaveLength(200)
    expect(others().pop()).toMatchObject({ userId: 'guest-199', isMuted: true })
    expect(lists.size).toBeLessThan(30)
    expect(world.http.post.mock.calls.length).toBeLessThan(6)
    expect(world.said.length).toBeLessThan(5)
  })

  it.each([
    [undefined, 'whose sound arrives', false],
    [undefined, 'who sends nothing', true],
    [true, 'whose sound arrives', true],
  ])('with a list that calls them muted: %s, shows somebody %s as muted: %s', async (...it) => {
    const [isMuted, who, shown] = it
    const listAgain = () =>
      world.room.sendNow('room:participants', { participants: [{ userId: 'a', isMuted }] })
    const isShownMuted = () => others()[0]?.isMuted
    listAgain()
    if (who === 'whose sound arrives') world.room.produce('a', 'audio')
    await world.advance(100)
    expect(isShownMuted()).toBe(shown)
    listAgain()
    expect(isShownMuted()).toBe(shown)
  })

  it.each([
    [{ coHost: [] }, ['host', 'listener', 'host']],
    [{ host: ['p'], coHost: ['c', 'h'] }, ['cohost', 'cohost', 'host']],
    [{ host: ['h'] }, ['host', 'cohost', 'listener']],
  ])('after the lists %j, a host, a co-host and a promoted host are %j', (lists, roles) => {
    for (const userId of ['h', 'c', 'p']) about(JOINED, userId)
    world.room.sendNow('chat:room-updated', { host: ['h'], coHost: ['c', 'p'] })
    about('room:promoted-to-host', 'p')
    world.room.sendNow('chat:room-updated', lists)
    expect(others().map(({ role }) => role)).toEqual(roles)
  })

  it('neither silences the others nor opens the microphone for an event that says nothing', async () => {
    const voice = world.room.produce('a', 'audio')
    void screen.startAudioOnly()
    await world.advance(PROFILE_MS)
    world.room.sendNow('room:participant-muted', { userId: SELF, muted: true })
    about('room:participant-muted', SELF)
    world.room.sendNow('room:participants', {})
    expect([world.heard(), world.sent()]).toEqual([[voice], ['(audio)']])
  })

  it('gives early and late comers one role, and neither lists nor drops an absent host', () => {
    world.room.sendNow('room:participants', { participants: [{ userId: 'a' }, { userId: 'h' }] })
    about(JOINED, 'b')
    world.room.sendNow('chat:room-updated', { host: ['h', 'absent'], allowComments: false })
    expect(others().map(({ role }) => role)).toEqual(['listener', 'host', 'listener'])
    expect(world.state()).toMatchObject({ allowComments: false, allowRaisedHands: true })
    screen.demoteToCohost('h')
    expect(world.room.heard.pop()).toMatchObject({ host: ['absent'], coHost: ['h'] })
  })

  it("ignores another room's events", () => {
    world.room.sendNow('room:terminated', { conversationId: 'other' })
    expect(world.state().connectionState).toBe('media_ready')
  })
})

describe('what the others send', () => {
  const streams = () =>
    [...world.state().remoteStreams].map(([key, it]) => [key, it.getTracks().length])

  it.each([
    ['a camera that is sent anew', {}, [['a', 1]]],
    [
      'a screen',
      { source: 'screen' },
      [
        ['a', 1],
        ['a-screen', 1],
      ],
    ],
    [
      'a second picture of which nothing is said',
      null,
      [
        ['a', 1],
        ['a-screen', 1],
      ],
    ],
  ])('tells %s from the first camera', async (_, appData, expected) => {
    world.room.produce('a', 'video')
    await world.advance(100)
    world.room.produce('a', 'video', appData)
    await world.advance(100)
    expect(streams()).toEqual(expected)
    expect(world.state().screenShareUserId).toBe(expected.length > 1 ? 'a' : null)
  })

  it('goes on playing somebody whose id begins like that of who left', async () => {
    world.room.produce('a', 'audio')
    const stays = world.room.produce('a-b', 'audio')
    await world.advance(200)
    about('room:participant-left', 'a')
    expect(world.heard()).toEqual([stays])
  })

  it('does not wait for a producer that has closed', async () => {
    world.room.fault('room:consume', 'lose')
    const gone = world.room.produce('a', 'audio')
    const voice = world.room.produce('b', 'audio')
    await world.advance(100)
    world.room.closeProducer(gone)
    await world.advance(100)
    expect(world.heard()).toEqual([voice])
  })

  it.each([
    ['refused twice', ['refuse', 'refuse'], 1],
    ['refused three times', ['refuse', 'refuse', 'refuse'], 0],
    ['never answered', ['lose'], 1],
  ])('when the resume is %s', async (_, faults, heard) => {
    const refusal: [string, Record<string, unknown>] = ['room:consumer-resume-failed', {}]
    world.room.fault('room:resume-consumer', ...faults.map((it) => (it === 'lose' ? it : refusal)))
    world.room.produce('a', 'audio')
    await world.advance(6000)
    expect([world.heard().length, world.library.open()[1]?.consumers.size]).toEqual([heard, heard])
  })

  it('plays again what the system has paused', async () => {
    const voice = world.room.produce('a', 'audio')
    await world.advance(100)
    for (const element of world.sounds) Object.assign(element, { paused: true })
    await world.advance(1000)
    expect(world.heard()).toEqual([voice])
  })
})
