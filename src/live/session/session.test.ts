/*
 * Plays one screen's stay in a room against a simulated server, socket, media library, devices and
 * clock, and checks what is shown, heard and sent. Opening the screen begins the join, `goLive`
 * lets it finish and turns the media on, and a test then injects a fault or an event and advances
 * the clock. In `world.sent()` a name in parentheses is a track that is sent muted. The groups
 * cover joining and refusals, then what survives a loss, then the owner's devices and mutes.
 */
import '#core/language/page-texts.ts'
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { HttpError } from '#core/http/http-client.ts'
import { setLanguage } from '#core/language/language.ts'
import { isTransportDegraded } from '../sfu/transport-health.ts'
import { SELF } from '../testing/fake-room.ts'
import { createWorld, JOIN_MS, type Screen, type World } from '../testing/world.ts'

/**
 * Longer than the 200 ms before a join at a new gateway and shorter than the 1000 ms before one in
 * place, so the latter is still pending after it.
 */
const SOON = 300
const MOVED = { code: 'ROOM_ON_OTHER_NODE', endpointUrl: 'https://second.test' }

let world: World
let screen: Screen

const shown = () => [world.state().connectionState, world.state().error]
/**
 * The argument is evaluated first, so the work has begun before the clock moves. Returning it from
 * an async function also waits for it, and its failure rejects here.
 */
const soon = async (work?: unknown) => {
  await world.advance(SOON)
  return work
}

async function goLive(video = true) {
  await world.advance(JOIN_MS)
  await soon(screen.startMedia({ video }))
}

beforeAll(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  return setLanguage('en', { store: false })
})

beforeEach(() => {
  world = createWorld()
  screen = world.open()
})

// Whatever `leftovers` still lists after the screen has closed fails the test that left it behind,
// even if its own expectations held.
afterEach(async () => {
  screen.close()
  await soon()
  expect(world.leftovers()).toEqual([])
})

describe('joining', () => {
  it('hears who was there before, through the relay, without waiting for the roles', async () => {
    world.fetchRoles.mockReturnValue(new Promise(() => {}))
    world.sfu.setIceServers([{ urls: 'turn:relay.test', username: 'u', credential: 'c' }])
    const voice = world.room.produce('a', 'audio')
    await expect(screen.startMedia()).rejects.toThrow('Room not ready')
    await goLive()
    expect([world.heard(), world.sent()]).toEqual([[voice], ['audio', 'video']])
    // The session creates the sending transport first, so index 1 is the receiving one.
    expect(world.library.open()[1]?.options.iceServers?.[0]?.credential).toBe('c')
    screen.leaveRoom()
    expect(world.count('room:leave')).toBe(1)
  })

  // `fault` takes one outcome for each request in turn: a delay in ms, `'lose'`, or an event with
  // its payload. Two redirects are followed; the third finds the count at 2 and fails the join.
  const redirect = ['room:error', MOVED] as [string, typeof MOVED]
  it.each<[string, () => void, string]>([
    ['a late transport', () => world.room.fault('room:create-transport', 16_000), 'took too long'],
    ['a join without an answer', () => world.room.fault('room:join', 'lose'), 'took too long'],
    [
      'a refusal',
      () => world.room.fault('room:join', ['room:error', { code: 'ROOM_PRIVATE' }]),
      "don't have permission",
    ],
    [
      'three redirects',
      () => world.room.fault('room:join', redirect, redirect, redirect),
      'multiple attempts',
    ],
    ['no server', () => Object.assign(world.room, { isDown: true }), 'timed out'],
  ])('fails for good after %s, and works at the next try', async (_, cause, text) => {
    cause()
    // Past the 15 s of a join and short of the 45 s for a missing socket. A lost answer does not
    // keep the join from becoming ready after about 3 s; the 15 s timer then fails it because it
    // is still unanswered.
    await world.advance(40_000)
    expect(shown()).toEqual(['error', expect.stringContaining(text)])
    expect(world.library.open()).toEqual([])
    world.room.mend()
    screen.resetToIdle()
    void screen.joinRoom()
    await goLive()
    expect(world.sent()).toEqual(['audio', 'video'])
  })

  it('does not wait for a confirmation once the room has listed its people, nor long for either', async () => {
    // The first join gets no confirmation, and the one after the drop gets it 12 s late. The list
    // of people answers the first; the second goes on without an answer after 3 s, so 6 s are
    // enough.
    world.room.fault('room:join', 'lose', 12_000)
    await world.advance(JOIN_MS)
    expect(shown()).toEqual(['joining', null])
    await soon(world.room.send('room:participants', { participants: [{ userId: SELF }] }))
    expect(shown()).toEqual(['media_ready', null])
    world.room.drop()
    await world.advance(6000)
    expect([...shown(), world.state().hasJoinedRoom]).toEqual(['media_ready', null, true])
  })

  it('stays in a room that has answered nothing, but tells of who comes', async () => {
    // Neither join is confirmed, and both are taken past their 15 s timer. It spares them because
    // news of somebody, a voice in the first and an arrival in the second, counts as an answer.
    world.room.fault('room:join', 'lose', 'lose')
    await world.advance(JOIN_MS)
    const voice = world.room.produce('a', 'audio')
    await world.advance(20_000)
    expect([...shown(), world.heard()]).toEqual(['media_ready', null, [voice]])
    world.room.drop()
    await world.advance(JOIN_MS)
    await soon(world.room.send('room:participant-joined', { userId: 'b' }))
    await world.advance(20_000)
    expect(shown()).toEqual(['media_ready', null])
  })

  it('says in words of its own that the media server is silent', async () => {
    world.room.fault('room:get-rtp-capabilities', 'lose')
    await world.advance(JOIN_MS + 15_000)
    expect(shown()).toEqual(['error', expect.not.stringMatching('room:')])
  })

  it('says why the lookup refused, and never joins over the socket of another room', async () => {
    await world.advance(JOIN_MS)
    // Made from the prototype, it passes `instanceof HttpError` without running the constructor.
    const refusal = Object.assign(Object.create(HttpError.prototype), { response: { status: 403 } })
    world.endpoints.getSfuEndpoint.mockRejectedValue(refusal)
    screen.close()
    screen = world.open('other')
    await world.advance(JOIN_MS)
    expect(shown()).toEqual(['error', 'You do not have access to this conversation.'])
    // The one join is the first room's. A connected socket is not enough for the second: the
    // connection's active conversation must also be its own.
    expect(world.count('room:join')).toBe(1)
  })

  it('is not killed by the join that a redirect cut off', async () => {
    // The redirect lands in the middle of a join whose 15 s timer is running. Entering the next
    // phase ends that timer's lifetime; otherwise the 20 s below would bring its error into the
    // new join.
    world.room.fault('room:get-rtp-capabilities', redirect)
    await world.advance(SOON)
    await goLive()
    await world.advance(20_000)
    expect([world.room.address, ...shown()]).toEqual([MOVED.endpointUrl, 'media_ready', null])
    expect(world.sent()).toEqual(['audio', 'video'])
  })

  it('does not follow a redirect after leaving', async () => {
    await goLive()
    // Without an `endpointUrl` the session stays at its gateway and rejoins after 1000 ms. Leaving
    // after 300 ms ends the lifetime that holds this timer.
    await soon(world.room.send('room:error', { code: 'ROOM_ON_OTHER_WORKER' }))
    screen.leaveRoom()
    await world.advance(5000)
    expect(world.count('room:join')).toBe(1)
  })

  // After a termination the session no longer counts as a member, so leaving sends no
  // `room:leave`; after a removal or a block it still sends one. All three events set the phase to
  // `idle`, in which a returning socket is ignored.
  it.each([
    ['room:terminated', 'roomTerminated', 0],
    ['room:participant-removed', 'selfBlocked', 1],
    ['room:participant-blocked', 'selfBlocked', 1],
  ] as const)('closes the devices at %s, and does not come back', async (event, flag, leaves) => {
    await goLive()
    await soon(world.room.send(event, { userId: SELF }))
    world.room.drop()
    await world.advance(5000)
    expect([world.state()[flag], world.devices.live(), world.count('room:join')]).toEqual([
      true,
      [],
      1,
    ])
    screen.leaveRoom()
    expect(world.count('room:leave')).toBe(leaves)
  })
})

describe('after a loss', () => {
  it.each<[string, () => void]>([
    ['a dropped socket', () => world.room.drop()],
    ['a redirect', () => world.room.send('room:error', MOVED)],
    ['failed transports', () => world.library.report('failed')],
  ])('of %s everything flows again, as muted as it was', async (_, lose) => {
    const voice = world.room.produce('a', 'audio')
    await goLive()
    await soon(screen.startScreenShare())
    screen.toggleMic()
    lose()
    await world.advance(2000)
    expect([world.heard(), world.sent()]).toEqual([[voice], ['(audio)', 'screen', 'video']])
    expect([...world.room.mine.values()].sort()).toEqual(['audio', 'screen', 'video'])
    // Three tracks before the loss and three after it, while the room lists three in all: the old
    // ones do not stay beside the new.
    expect(world.count('room:produce')).toBe(6)
  })

  it.each<[string, () => void, number]>([
    ['the transports fail with it', () => world.library.report('failed'), 10_000],
    ['only its heartbeat is missed', () => {}, 46_000],
  ])('replaces a socket that has fallen silent when %s', async (_, notice, withinMs) => {
    const voice = world.room.produce('a', 'audio')
    await goLive(false)
    world.room.fallSilent()
    notice()
    await world.advance(withinMs)
    expect([world.count('room:join'), world.heard(), world.sent()]).toEqual([2, [voice], ['audio']])
  })

  it('keeps the microphone when the first try to send it again gets no answer', async () => {
    await goLive(false)
    world.room.fault('room:produce', 'lose')
    world.room.drop()
    await world.advance(17_000)
    expect([world.sent(), [...world.room.mine.values()]]).toEqual([['audio'], ['audio']])
  })

  it('does not take back by itself a place that the room has taken away', async () => {
    await goLive()
    // Before the session is ready this error fails the join. From then on it means that the place
    // was taken, so the session goes idle and waits to be asked. The screen shows a text of its
    // own, not the server's `Elsewhere`.
    await soon(world.room.send('room:error', { code: 'JOIN_FAILED', message: 'Elsewhere' }))
    world.room.drop()
    await world.advance(5000)
    expect([...shown(), world.count('room:join')]).toEqual([
      'error',
      "You've joined on another device or tab",
      1,
    ])
    expect(world.state().isDisplaced).toBe(true)
    await soon(screen.joinRoom())
    expect([...shown(), world.state().isDisplaced]).toEqual(['media_ready', null, false])
  })

  it.each([
    [60_000, 0, 'media_ready', ['audio']],
    [120_000, 0, 'error', []],
    // What has waited for it is heard first, and only then that the connection is over.
    [120_000, 25_000, 'error', []],
  ])('a device that has slept for %i ms during a call, and is awake for %i: %s', async (...it) => {
    // A silence counts as sleep above 90 s, twice the socket timeout. So 60 s passes as a short
    // loss and the media is sent again, while 120 s during a call ends the stay as displaced.
    const [ms, awakeMs, state, sent] = it
    world.isInCall = true
    await goLive(false)
    world.sleep(ms)
    await world.advance(awakeMs)
    world.room.drop()
    await world.advance(5000)
    expect([shown()[0], world.state().isDisplaced, world.sent()]).toEqual([
      state,
      state === 'error',
      sent,
    ])
    // Starts no second join in the row that stayed ready; the others join again. The next drop
    // then shows that the old sleep is not counted twice.
    await soon(screen.joinRoom())
    world.room.drop()
    await world.advance(5000)
    expect(shown()).toEqual(['media_ready', null])
  })

  it('comes back with nothing on to a room beside which it has slept', async () => {
    await goLive()
    await soon(screen.startScreenShare())
    // Outside a call the same 120 s closes the devices but lets the session rejoin, so the state
    // is ready and nothing is sent.
    world.sleep(120_000)
    world.room.drop()
    await world.advance(5000)
    expect([shown()[0], ...world.sent()]).toEqual(['media_ready'])
    await soon(screen.startMedia({ video: false }))
    expect(world.sent(), 'at the next press').toEqual(['audio'])
  })

  it('counts as bad until the new transports have connected', async () => {
    world.room.produce('a', 'audio')
    await goLive()
    await soon(world.library.report('failed'))
    expect(world.health.getSnapshot()).toEqual({ send: 'failed', recv: 'failed' })
    world.library.report('connected')
    expect(isTransportDegraded(world.health.getSnapshot())).toBe(false)
  })

  it('counts as bad when the first connection does not get through', async () => {
    world.library.isCut = true
    await goLive()
    expect(isTransportDegraded(world.health.getSnapshot())).toBe(false)
    await world.advance(5000)
    expect(isTransportDegraded(world.health.getSnapshot())).toBe(true)
    world.library.report('connected')
    await world.advance(10_000)
    expect(isTransportDegraded(world.health.getSnapshot())).toBe(false)
  })

  it('is back within seconds of the network, without those who left meanwhile', async () => {
    world.room.people.add('a')
    await goLive()
    Object.assign(world.room, { isDown: true }).drop()
    await world.advance(20_000)
    expect(shown()).toEqual(['reconnecting', null])
    world.room.people.clear()
    world.room.mend()
    // An absent socket is hurried every 3000 ms, so the next try comes at most 3 s after the room
    // is back, which leaves 500 ms for the join.
    await world.advance(3500)
    expect(shown()).toEqual(['media_ready', null])
    expect(world.state().participants.map(({ userId }) => userId)).toEqual([SELF])
  })

  it('closes the devices with the error, and is still muted at the next start', async () => {
    await goLive()
    screen.toggleMic()
    Object.assign(world.room, { isDown: true }).drop()
    await world.advance(46_000)
    expect([shown()[0], world.devices.live()]).toEqual(['error', []])
    world.room.mend()
    // Nobody presses join here: a failed session, unlike an idle one, still follows the connection
    // and joins once it is up.
    await world.advance(30_000)
    await soon(screen.startAudioOnly())
    expect(world.sent()).toEqual(['(audio)'])
  })
})

describe('own media', () => {
  // These are functions because the tables below are built while the tests are collected, before
  // `beforeEach` has opened a world and a screen.
  const host = (muted: boolean) => () =>
    world.room.send('room:participant-muted', { userId: SELF, muted })
  const mic = () => screen.toggleMic()
  const start = () => screen.startAudioOnly()
  const camera = () => screen.startCamera()
  const noCamera = () => screen.toggleCam()
  const device = (kind: MediaDeviceKind) => () => screen.switchDevice(kind, 'usb')

  it('lists its owner as muted until the microphone is open', async () => {
    const own = () => world.state().participants.find(({ userId }) => userId === SELF)?.isMuted
    await world.advance(JOIN_MS)
    world.devices.isAsking = true
    void start()
    await soon()
    expect(own()).toBe(true)
    await soon(world.devices.answerAll(true))
    expect(own()).toBe(false)
  })

  it.each([
    ['once it is seen', false, ['audio'], 1],
    ['not at all after another mute', true, ['(audio)'], 0],
  ])(
    "a host's unmute behind a hidden page opens the microphone %s",
    async (_, again, sent, told) => {
      await goLive(false)
      await soon(host(true)())
      // The host's unmute waits while the page is hidden, so the track stays muted until `show`. A
      // mute in between cancels it, and then nothing is announced.
      world.sight.isHidden = true
      await soon(host(false)())
      expect(world.sent()).toEqual(['(audio)'])
      if (again) await soon(host(true)())
      world.sight.show()
      expect(world.sent()).toEqual(sent)
      expect(world.said.filter((it) => it.includes('unmuted'))).toHaveLength(told)
    },
  )

  // A press counts as what the button offered. After a start and a host's mute it was meant to
  // mute, so the track stays muted; with one's own mute first, the button already offered to
  // unmute, and the same press opens the microphone. A host's unmute lifts the host's mute but not
  // one's own. A camera chosen while it is off is remembered without being turned on.
  it.each<[string, (() => unknown)[], string[]]>([
    ['another microphone', [start, mic, device('audioinput')], ['(usb)']],
    ['a camera that is switched off', [camera, noCamera], ['audio']],
    ['the same camera again', [camera, device('videoinput'), noCamera, camera], ['audio', 'usb']],
    ['a choice while it is off', [camera, noCamera, device('videoinput')], ['audio']],
    [
      'the camera that was chosen while it was off',
      [camera, noCamera, device('videoinput'), camera],
      ['audio', 'usb'],
    ],
    ['a camera that is added', [start, mic, camera], ['(audio)', 'video']],
    ['a second start', [camera, mic, start], ['(audio)']],
    ['a host who mutes before the start', [host(true), start], ['(audio)']],
    ['the first press after that', [host(true), start, mic], ['audio']],
    ['a press that meets a host’s mute', [start, host(true), mic], ['(audio)']],
    ['the same in a conference', [start, host(true), () => screen.startMicrophone()], ['(audio)']],
    ['a press on "Unmute" that meets it', [start, mic, host(true), mic], ['audio']],
    ["a host's unmute of the host's mute", [start, host(true), host(false)], ['audio']],
    ["a host's unmute of one's own", [start, mic, host(true), host(false)], ['(audio)']],
    [
      'a stop during a share',
      [start, () => screen.startScreenShare(), () => screen.stopMedia()],
      [],
    ],
  ])('sends what was chosen after %s', async (_, steps, sent) => {
    await world.advance(JOIN_MS)
    for (const step of steps) await soon(step())
    expect(world.sent()).toEqual(sent)
    expect(world.room.mine.size).toBe(sent.length)
    // A camera that is off has its device closed, while a muted microphone stays open, so the
    // kinds of live devices number as many as the tracks sent.
    expect(new Set(world.devices.live().map(({ kind }) => kind)).size).toBe(sent.length)
    expect(world.state().isScreenSharing).toBe(false)
  })

  it.each<[string, () => Promise<unknown>]>([
    ['a start', start],
    ['the camera', camera],
    ['another device', device('audioinput')],
    ['a share', () => screen.startScreenShare()],
  ])('closes what opens for %s after hanging up', async (_, ask) => {
    await goLive(false)
    world.devices.isAsking = true
    const asked = ask()
    await soon()
    expect(world.devices.prompts).toHaveLength(1)
    screen.leaveRoom()
    // The caller gets its empty answer while the prompt is still open. The device is granted
    // afterwards, and must not stay live.
    expect(await asked).toBeFalsy()
    await soon(world.devices.answerAll(true))
    expect(world.devices.live()).toEqual([])
  })

  it('says once that a share has failed', async () => {
    await goLive(false)
    world.devices.isAsking = true
    const shared = screen.startScreenShare()
    await soon()
    world.devices.answerAll(false)
    expect([await shared, world.said]).toEqual([null, ['share failed']])
    expect(world.state().isScreenSharing).toBe(false)
  })

  it('shows a device that has gone as off, until its owner turns another on', async () => {
    await goLive()
    world.devices.unplug('video')
    expect([world.state().isVideoOff, [...world.room.mine.values()]]).toEqual([true, ['audio']])
    await soon(camera())
    world.devices.unplug('audio')
    // The entries are evaluated in order: the press finds no microphone to toggle, answers false
    // and adds nothing to what is sent. Choosing a device afterwards does turn it on.
    expect([world.state().isMuted, mic(), world.sent()]).toEqual([true, false, ['video']])
    await soon(device('audioinput')())
    expect([world.state().isMuted, world.sent()]).toEqual([false, ['usb', 'video']])
  })

  it('says that a microphone has gone, and opens another at the press', async () => {
    await goLive()
    world.devices.unplug('audio')
    expect(world.said).toEqual([expect.stringContaining('microphone was disconnected')])
    await soon(screen.startMicrophone())
    expect([world.state().isMuted, world.sent()]).toEqual([false, ['audio', 'video']])

    world.devices.unplug('audio')
    world.devices.isAsking = true
    // Awaiting here would hang, as the prompt is answered further down. The expectation is kept
    // and awaited after `answerAll`.
    const refused = expect(screen.startMicrophone()).rejects.toThrow('access denied')
    await soon()
    world.devices.answerAll(false)
    await refused
    expect([world.state().isMuted, world.sent()]).toEqual([true, ['video']])
  })

  it('goes live by voice when the camera cannot be had', async () => {
    await world.advance(JOIN_MS)
    world.devices.isAsking = true
    const started = screen.startVoiceAtLeast({ audio: true, video: true })
    await soon()
    // Refuses the request that includes the camera. Another for the microphone alone follows, and
    // the next answer grants it.
    world.devices.answerAll(false)
    await soon()
    world.devices.answerAll(true)
    expect([await soon(started), world.sent()]).toEqual([true, ['audio']])
    expect(world.said).toEqual([expect.stringContaining("camera isn't available")])
  })

  it('leaves a camera that could not be opened off, also for the start after an error', async () => {
    await goLive(false)
    world.devices.isAsking = true
    const refused = expect(camera()).rejects.toThrow('access denied')
    await soon()
    world.devices.answerAll(false)
    await refused
    await soon(world.room.send('room:error', { code: 'JOIN_FAILED' }))
    expect([world.state().localStream, world.state().isVideoOff]).toEqual([null, true])
  })

  it('keeps the old microphone when the new one is refused', async () => {
    await goLive(false)
    world.devices.isAsking = true
    const refused = expect(device('audioinput')()).rejects.toThrow('access denied')
    await soon()
    world.devices.answerAll(false)
    await refused
    expect(world.sent()).toEqual(['audio'])
  })

  it('lets go of what the server never takes, also when its answer comes late', async () => {
    await world.advance(JOIN_MS)
    // The answer comes at 16 s, after the start has given up. By 17 s it has arrived, and an empty
    // `mine` shows that the late track was taken back. A slow server does not count as a bad
    // transport.
    world.room.fault('room:produce', 16_000)
    const failed = expect(start()).rejects.toThrow('Unable to access')
    await world.advance(17_000)
    await failed
    expect([world.devices.live(), world.room.mine.size]).toEqual([[], 0])
    expect(isTransportDegraded(world.health.getSnapshot())).toBe(false)
  })

  it("ends only the share from the browser's bar, though both started together", async () => {
    await world.advance(JOIN_MS)
    // With 100 ms for an answer both requests are under way together, so ending the share has to
    // find its own track at the server and not the microphone's.
    world.room.fault('room:produce', 100)
    await soon(Promise.all([start(), screen.startScreenShare()]))
    world.state().screenShareStream?.getTracks()[0]?.dispatchEvent(new Event('ended'))
    expect([[...world.room.mine.values()], world.state().isScreenSharing]).toEqual([
      ['audio'],
      false,
    ])
  })
})
