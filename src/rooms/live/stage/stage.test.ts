import { afterEach, describe, expect, test, vi } from 'vitest'
import { HttpError } from '#core/http/http-client.ts'
import { createWrites, type Viewer } from '#core/writes/create-writes.ts'
import { useSessionQuestion } from '#live/session/question.ts'
import { createWorld, JOIN_MS } from '#live/testing/world.ts'
import {
  eventRosterOf,
  type RoomEvent,
  type RosterSelfState,
  roomEventOf,
} from '../../api/event-records.ts'
import type { roomsApi } from '../../api/rooms-api.ts'
import { moment } from './moment.ts'
import { followEventNotices } from './notices.ts'
import { createStage } from './stage.ts'

const LIVE = roomEventOf({ eventId: 'e', status: 'live' }) as RoomEvent
const ENDED = { ...LIVE, status: 'ended' } as const
const REMOVED = new HttpError('Refused', { status: 403, data: { code: 'REMOVED_FROM_EVENT' } })
const SPEAKER = { onStage: true, muted: true }
const never = () => new Promise<never>(() => {})

let close = () => {}
afterEach(() => {
  close()
  vi.unstubAllGlobals()
})

function setUp() {
  const world = createWorld()
  const names = [
    'eventAttend',
    'eventRoster',
    'eventLeave',
    'eventStageSelf',
    'acceptStageInvite',
    'raiseHand',
    'eventShareStart',
    'eventShareStop',
  ] as const
  const request = () => vi.fn(async (..._: unknown[]) => ({}))
  const api = Object.fromEntries(names.map((name) => [name, request()])) as Record<
    (typeof names)[number],
    ReturnType<typeof request>
  >
  const said: string[] = []
  const saying = (what: string) => () => void said.push(what)
  const untilInSight = vi.fn(async () => {})
  const writes = createWrites({ clock: world.clock, isOffline: () => false })
  const screen: Viewer = {
    onSaved: ({ result }) => (result as () => void)(),
    onTrouble: ({ why }) => void said.push(why),
  }
  const unwatch = writes.watch('stage', screen)
  const stage = createStage({
    untilInSight,
    roomId: 'r',
    eventId: 'e',
    api: api as unknown as typeof roomsApi,
    engine: world.engine,
    conference: world.store,
    health: world.health,
    clock: world.clock,
    refresh: async () => {},
    write: (one) => void writes.write('stage', { second: 'nothing', ...one }, screen),
    isSamePerson: () => true,
    owner: () => ({
      kind: 'event',
      id: 'e',
      onEnd: saying('made way'),
      say: {
        microphoneOn: saying('on air'),
        deviceFailed: saying('device failed'),
        backToListening: saying('listening'),
        joinedStage: saying('on stage'),
      },
      failed: () => '',
    }),
  })
  close = () => {
    stage.follow({ mayAttend: false })
    unwatch()
    writes.reset()
  }
  const settle = () => world.advance(200)

  /** Asks for the roster now; the function that it returns lets the answer arrive. */
  function ask(myState: Partial<RosterSelfState>, event = LIVE) {
    const roster = { ...eventRosterOf({ myState }), askedAt: moment() }
    return () => {
      stage.follow({ event, roster, mayAttend: true })
      return settle()
    }
  }
  const read = (myState: Partial<RosterSelfState>, event = LIVE) => ask(myState, event)()

  return {
    ...{ world, api, said, untilInSight, ask, read, settle, ...stage.actions },
    state: stage.store.getState,
    reported: () => api.eventStageSelf.mock.calls.map(([, , muted]) => muted),
    async enter(myState: Partial<RosterSelfState> = SPEAKER) {
      await read(myState)
      await world.advance(JOIN_MS)
    },
    async pressMic() {
      stage.actions.toggleStageMic()
      await settle()
    },
  }
}

type Scene = ReturnType<typeof setUp>

async function speaking(): Promise<Scene> {
  const scene = setUp()
  await scene.enter()
  await scene.pressMic()
  expect(scene.world.sent()).toEqual(['audio'])
  return scene
}

describe('whoever may no longer speak is not heard', () => {
  const endings: [string, (scene: Scene) => unknown][] = [
    ['moved to the audience', ({ read }) => read({ onStage: false })],
    ['muted by staff', ({ read }) => read({ onStage: true, muted: true })],
    ['at an event that has ended', ({ read }) => read(SPEAKER, ENDED)],
    ['gone to another page', () => close()],
    [
      'gone, while the service does not answer',
      ({ api, leave }) => {
        api.eventLeave.mockImplementation(never)
        leave()
      },
    ],
    [
      'removed, as the heartbeat learns',
      ({ api, world }) => {
        api.eventAttend.mockRejectedValue(REMOVED)
        return world.advance(30_000)
      },
    ],
    [
      'removed, as a request learns',
      ({ api, raiseHand }) => {
        api.raiseHand.mockRejectedValue(REMOVED)
        raiseHand()
      },
    ],
  ]
  const audible = ({ world }: Scene) => world.sent().filter((label) => label === 'audio')

  test.each(endings)('%s', async (_, end) => {
    const scene = await speaking()
    await end(scene)
    await scene.settle()
    expect(audible(scene)).toEqual([])
    expect(scene.state().micOn).toBe(false)
  })

  test.each(endings)('%s, before the browser has handed over the microphone', async (_, end) => {
    const scene = setUp()
    await scene.enter()
    scene.world.devices.isAsking = true
    await scene.pressMic()
    await scene.read({ onStage: true, muted: false })
    await end(scene)
    await scene.settle()
    scene.world.devices.answerAll(true)
    await scene.settle()
    expect(audible(scene)).toEqual([])
    expect(scene.said).not.toContain('on air')
    expect(scene.reported()).not.toContain(false)
  })

  test('a removal leaves nothing running', async () => {
    const { world, api, state } = await speaking()
    world.room.send('room:participant-removed', { userId: 'me' })
    await world.advance(60_000)
    expect(state().isRemoved).toBe(true)
    expect(api.eventAttend).toHaveBeenCalledTimes(1)
    expect(world.leftovers()).toEqual([])
  })
})

test.each<[string, (scene: Scene) => unknown, string[]]>([
  ['hears that they are listening again', () => {}, ['listening']],
  ['hears nothing of it where the event has ended by then', ({ read }) => read({}, ENDED), []],
  ['hears nothing of it where they are back on stage by then', ({ read }) => read(SPEAKER), []],
])('whoever is moved to the audience %s', async (_, then, heard) => {
  const scene = await speaking()
  const before = scene.said.length
  await scene.read({ onStage: false })
  expect(scene.world.devices.live()).toEqual([])
  await scene.world.advance(500)
  await then(scene)
  await scene.world.advance(5000)
  expect(scene.said.slice(before)).toEqual(heard)
})

describe('who muted whom', () => {
  test('one’s own mute is not blamed on the host, nor does its late echo switch off again', async () => {
    const { world, state, read, ask, pressMic, reported } = await speaking()
    await read({ onStage: true, muted: false })
    await pressMic()
    await read(SPEAKER)
    expect(state()).toMatchObject({ micOn: false, mutedByStaff: false })
    const echo = ask(SPEAKER)
    await pressMic()
    await echo()
    expect(state()).toMatchObject({ micOn: true, mutedByStaff: false })
    expect(world.sent()).toEqual(['audio'])
    expect(reported()).toEqual([false, true, false])
  })

  test('a mute by staff shows until its owner speaks again', async () => {
    const { world, state, read, pressMic } = await speaking()
    await read(SPEAKER)
    // It was pressed to mute, and staff were quicker.
    await pressMic()
    expect(state()).toMatchObject({ micOn: false, mutedByStaff: true })
    await world.advance(500)
    await pressMic()
    expect(state().mutedByStaff).toBe(false)
    expect(world.sent()).toEqual(['audio'])
  })

  test('staff are obeyed while the answer to one’s own report is still out', async () => {
    const { api, state, enter, read, pressMic } = setUp()
    api.eventStageSelf.mockImplementation(never)
    await enter()
    await pressMic()
    await read({ onStage: true, muted: false })
    await read(SPEAKER)
    expect(state()).toMatchObject({ micOn: false, mutedByStaff: true })
  })

  test('a report that was lost is repeated, so that staff can mute whom they hear', async () => {
    const { api, state, enter, read, pressMic, reported } = setUp()
    api.eventStageSelf.mockRejectedValueOnce(new HttpError('No answer'))
    await enter()
    await pressMic()
    await read(SPEAKER)
    expect(state()).toMatchObject({ micOn: true, mutedByStaff: false })
    expect(reported()).toEqual([false, false])
  })

  test('who finds their microphone listed as open, by an earlier visit, puts that right', async () => {
    const { state, enter, read, reported } = setUp()
    await enter({ onStage: true, muted: false })
    await read(SPEAKER)
    expect(reported()).toEqual([true])
    expect(state().mutedByStaff).toBe(false)
  })

  test('an unplugged microphone is reported, and the next press opens another', async () => {
    const { world, settle, pressMic, reported } = await speaking()
    world.devices.unplug('audio')
    await settle()
    await pressMic()
    expect(reported()).toEqual([false, true, false])
    expect(world.sent()).toEqual(['audio'])
  })
})

describe('coming on stage', () => {
  async function accepted() {
    const scene = setUp()
    await scene.enter({ stageInvited: true })
    const earlier = scene.ask({ stageInvited: true })
    scene.acceptInvitation()
    await scene.settle()
    await earlier()
    expect(scene.state()).toMatchObject({ onStage: true, invited: false, isChoosing: true })
    return scene
  }

  test('an acceptance whose answer is lost leads on too, once the roster shows it', async () => {
    const { api, said, state, enter, acceptInvitation, settle } = setUp()
    await enter({ stageInvited: true })
    api.acceptStageInvite.mockRejectedValue(new HttpError('No answer'))
    const shown = (myState: Partial<RosterSelfState>) =>
      api.eventRoster.mockResolvedValue(eventRosterOf({ myState }))
    shown({ stageInvited: true })
    acceptInvitation()
    await settle()
    expect([state().isChoosing, said]).toEqual([false, ['unsure']])
    shown(SPEAKER)
    acceptInvitation()
    await settle()
    expect(state()).toMatchObject({ onStage: true, isChoosing: true })
    expect(api.acceptStageInvite).toHaveBeenCalledTimes(1)
  })

  test.each([
    ['speaks already', false],
    ['is being asked for the microphone', true],
  ])('whoever %s is shown no switches that are off', async (_, isAsking) => {
    const { api, world, state, enter, acceptInvitation, read, pressMic, settle } = setUp()
    await enter({ stageInvited: true })
    let answer = () => {}
    api.acceptStageInvite.mockReturnValue(new Promise((resolve) => (answer = () => resolve({}))))
    acceptInvitation()
    await read(SPEAKER)
    world.devices.isAsking = isAsking
    await pressMic()
    answer()
    await settle()
    world.devices.answerAll(true)
    await settle()
    expect(world.sent()).toEqual(['audio'])
    expect(state().isChoosing).toBe(false)
  })

  test('an acceptance ends with the first roster that knows better', async () => {
    const { world, state, read, pressMic } = await accepted()
    await read({ onStage: false })
    await pressMic()
    expect(state()).toMatchObject({ onStage: false, isChoosing: false })
    expect(world.devices.live()).toEqual([])
  })

  test('nobody is told that they are heard before their sound gets through', async () => {
    const { world, said, enter, pressMic, settle } = setUp()
    world.library.isCut = true
    await enter()
    await pressMic()
    await world.advance(20_000)
    expect(said).toEqual([])
    world.library.report('connected')
    await settle()
    expect(said).toEqual(['on air'])
  })

  test('a microphone that was refused is reported as off', async () => {
    const { world, said, joinStage, settle, reported } = await accepted()
    world.devices.isAsking = true
    joinStage({ microphone: true, camera: false })
    await settle()
    world.devices.answerAll(false)
    await settle()
    expect(reported()).toEqual([true])
    expect(said).toEqual(['device failed', 'on stage'])
  })

  test('a device that had to wait for the service opens for nobody who has looked away', async () => {
    const { world, untilInSight, joinStage, settle, read } = await accepted()
    await read({ onStage: true, muted: false })
    await read(SPEAKER)
    let look = () => {}
    untilInSight.mockReturnValue(new Promise((resolve) => (look = resolve)))
    joinStage({ microphone: true, camera: true })
    await settle()
    expect(world.devices.live()).toEqual([])
    look()
    await settle()
    expect(world.sent()).toEqual(['audio', 'video'])
  })

  test('microphone and camera come on in either order, and each leaves the other as it was', async () => {
    const { world, joinStage, settle, pressMic, read, toggleStageCamera } = await accepted()
    joinStage({ microphone: false, camera: true })
    await settle()
    expect(world.sent()).toEqual(['video'])
    await pressMic()
    expect(world.sent()).toEqual(['audio', 'video'])
    await pressMic()

    await read({ onStage: false })
    await read(SPEAKER)
    await pressMic()
    expect(world.sent()).toEqual(['audio'])
    await pressMic()
    toggleStageCamera()
    await settle()
    expect(world.sent()).toEqual(['(audio)', 'video'])
  })
})

describe('a shared screen', () => {
  test.each<[string, (scene: Scene) => unknown, number]>([
    ['its owner stops it', ({ stopSharing }) => stopSharing(), 1],
    ['the browser stops it', ({ world }) => world.devices.unplug('screen'), 1],
    ['its owner goes to another page', () => close(), 1],
    ['staff stop it', ({ read }) => read(SPEAKER), 0],
  ])('ends here and at the service when %s', async (_, end, stops) => {
    const scene = setUp()
    await scene.enter()
    const earlier = scene.ask(SPEAKER)
    scene.startSharing()
    await scene.settle()
    await earlier()
    expect(scene.world.sent()).toEqual(['screen'])
    await end(scene)
    await scene.settle()
    expect(scene.world.devices.live()).toEqual([])
    expect(scene.api.eventShareStop).toHaveBeenCalledTimes(stops)
  })

  test('is not asked for once its owner is back in the audience', async () => {
    const { world, api, enter, read, startSharing, settle } = setUp()
    await enter()
    let grant = () => {}
    api.eventShareStart.mockReturnValue(new Promise((resolve) => (grant = () => resolve({}))))
    startSharing()
    await read({ onStage: false })
    grant()
    await settle()
    expect(world.devices.live()).toEqual([])
    expect(api.eventShareStop).toHaveBeenCalledTimes(1)
  })

  test('that cannot be captured gives its place back', async () => {
    const { world, api, enter, startSharing, settle } = setUp()
    await enter()
    world.devices.isAsking = true
    startSharing()
    await settle()
    world.devices.answerAll(false)
    await settle()
    expect(api.eventShareStop).toHaveBeenCalledTimes(1)
  })
})

describe('the media room', () => {
  test('a join that failed says so, and can be tried again', async () => {
    const { world, state, enter, rejoin } = setUp()
    world.room.fault('room:join', ['room:error', { code: 'JOIN_FAILED' }])
    await enter({})
    expect(state().connection).toBe('failed')
    rejoin()
    await world.advance(JOIN_MS)
    expect(state().connection).toBe('ready')
  })

  test('its audience comes and goes without a word, and nobody’s name is asked for', async () => {
    const { world, enter } = setUp()
    await enter({})
    for (const event of ['joined', 'left'])
      world.room.send(`room:participant-${event}`, { userId: 'u1' })
    await world.advance(5000)
    expect(world.said).toEqual([])
    expect([...world.http.get.mock.calls, ...world.http.post.mock.calls]).toEqual([])
  })

  test('a running call is not cut, nor its owner counted, without a yes', async () => {
    const { world, api, said, enter, settle } = setUp()
    const call = world.open('call')
    await world.advance(JOIN_MS)
    await enter({})
    useSessionQuestion.getState().question?.cancel()
    await settle()
    expect(said).toEqual(['made way'])
    expect(world.room.boundTo()).toBe('call')
    expect(api.eventAttend).not.toHaveBeenCalled()
    call.close()
  })

  test('a call that is accepted ends the stay', async () => {
    const { world, api, said } = await speaking()
    const call = world.open('call')
    await world.advance(JOIN_MS)
    expect(said).toContain('made way')
    expect(api.eventLeave).toHaveBeenCalledTimes(1)
    expect(world.devices.live()).toEqual([])
    expect(world.room.boundTo()).toBe('call')
    call.close()
  })
})

describe('a device that another has taken over from', () => {
  async function displaced(): Promise<Scene> {
    const scene = await speaking()
    scene.world.room.send('room:error', { code: 'JOIN_FAILED' })
    await scene.settle()
    expect(scene.world.devices.live()).toEqual([])
    scene.api.eventAttend.mockClear()
    return scene
  }

  test('neither keeps its owner counted, nor takes them off the stage for a call', async () => {
    const { world, api, said, reported } = await displaced()
    await world.advance(60_000)
    const call = world.open('call')
    await world.advance(JOIN_MS)
    call.close()
    expect(said).toContain('made way')
    expect(api.eventAttend).not.toHaveBeenCalled()
    expect(api.eventLeave).not.toHaveBeenCalled()
    expect(reported()).toEqual([false])
  })

  test('does not blame the other’s mute on the host, and counts again once it is back', async () => {
    const { world, api, state, read, rejoin, leave } = await displaced()
    await read({ onStage: true, muted: false })
    await read(SPEAKER)
    rejoin()
    await world.advance(JOIN_MS)
    expect(state()).toMatchObject({ connection: 'ready', mutedByStaff: false })
    expect(api.eventAttend).toHaveBeenCalledTimes(1)
    leave()
    expect(api.eventLeave).toHaveBeenCalledTimes(1)
  })
})

test('a flood of notices costs one read at a time, and the last notice is never missed', async () => {
  const { clock, advance } = createWorld()
  const listeners = new Map<string, (notice: unknown) => void>()
  const began: number[] = []
  const start = clock.now()
  close = followEventNotices(
    {
      clock,
      socket: {
        emitWithAck: async () => null,
        onEvent(name, listener) {
          listeners.set(name, listener)
          return () => listeners.delete(name)
        },
      },
      refresh() {
        began.push(clock.now() - start)
        return new Promise<void>((resolve) => clock.setTimeout(resolve, 1000))
      },
    },
    'r',
    'e',
  )
  for (let sent = 0; sent < 10; sent++) {
    listeners.get('room-event:stage')?.({ eventId: 'e' })
    await advance(100)
  }
  await advance(5000)
  listeners.get('event:changed')?.({ eventId: 'another' })
  await advance(5000)
  expect(began).toEqual([250, 1500])
})
