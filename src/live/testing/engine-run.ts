/*
 * Plays a random session against the simulated world and returns what it finds wrong; an empty
 * list means that all held. Each step runs one weighted action, often lets fake time pass, and
 * then compares what is sent, open and listened to with what the store shows. A small model of the
 * mute choice is kept beside the engine, since the store cannot be its own proof. At the end the
 * faults are mended, the calm state is checked more strictly, and the screen is closed to look for
 * leftovers.
 */
import { createChance } from '#realtime/testing/chance.ts'
import { SELF } from './fake-room.ts'
import { createWorld, type Screen, type World } from './world.ts'

const STEPS = 400
const EXCHANGES = [
  'join',
  'get-rtp-capabilities',
  'create-transport',
  'connect-transport',
  'produce',
  'resume-consumer',
]
/** Longer than any chain of time-outs and retries. */
const CALM_MS = 60_000

/** What is wrong at this moment, if anything. `chosen` is what the user and the host have asked for. */
function wrongNow(
  { state, library, devices, room }: World,
  chosen: { isMuted: boolean },
): string[] {
  const { isMuted, isVideoOff, isScreenSharing, localStream, connectionState } = state()
  // In `idle` and `error` no transport may be open and no join may listen; in other states two
  // transports and one join are the limit.
  const mayJoin = connectionState !== 'error' && connectionState !== 'idle'
  const joins = room.listeners().filter((event) => event === 'room:joined').length
  // The screen is judged by its own flag. Microphone and camera also need a local stream, so
  // without one neither counts as shown.
  const isShown = (track: { kind: string; label: string }) => {
    if (track.label === 'screen') return isScreenSharing
    return localStream !== null && !(track.kind === 'audio' ? isMuted : isVideoOff)
  }
  const sent = library.producers().map(({ track }) => track)
  // A track that has ended or is switched off carries nothing, so its producer may stay while the
  // user is shown as muted.
  const isOn = (track: (typeof sent)[number]) => track.readyState === 'live' && track.enabled
  const secret = sent.filter((track) => isOn(track) && !isShown(track))
  // Stricter for the camera than for the microphone: a muted microphone may stay open while there
  // is a local stream, but a camera must be closed once video is off.
  const unseen = devices.live().filter(({ kind, label }) => {
    if (label === 'screen') return !isScreenSharing
    return !localStream || (kind === 'video' && isVideoOff)
  })
  return [
    ...secret.map(({ label }) => `${label} is sent while shown off`),
    ...unseen.map(({ label }) => `${label} is open while shown off`),
    ...(isMuted === chosen.isMuted ? [] : [`shown ${isMuted ? '' : 'un'}muted against the choice`]),
    ...(library.open().length > (mayJoin ? 2 : 0)
      ? [`transports too many at ${connectionState}`]
      : []),
    ...(joins > Number(mayJoin) ? [`an earlier join still listens at ${connectionState}`] : []),
  ]
}

/** With the network whole again, all that is shown must also be true. */
function wrongInCalm({ state, sent, heard, room }: World): string[] {
  const { connectionState, localStream, isScreenSharing } = state()
  if (connectionState === 'idle') return []
  if (connectionState !== 'media_ready') return [`stuck at ${connectionState}`]
  // Microphone and camera in the local stream plus a shared screen make 3, and as many live
  // producers must exist.
  const shown = (localStream?.getTracks().length ?? 0) + Number(isScreenSharing)
  const voices = [...room.theirs.values()].filter(({ kind }) => kind === 'audio')
  // Sorted because `heard()` is sorted too; the two lists are then compared as joined strings.
  const expected = voices.map(({ producerId }) => producerId).sort()
  return [
    ...(sent().length === shown ? [] : [`${shown} tracks shown, but sent: ${sent()}`]),
    ...(room.mine.size >= shown ? [] : [`the room gets only ${[...room.mine.values()]}`]),
    ...(`${heard()}` === `${expected}` ? [] : [`heard ${heard()} in place of ${expected}`]),
  ]
}

/** Does anything at any time. Returns what went wrong, followed by the last steps. */
export async function runEngine(seed: number): Promise<string[]> {
  const chance = createChance(seed)
  const world = createWorld()
  const { room, devices, library } = world
  const either = () => chance.between(0, 1) === 1
  world.isInCall = either()
  // Refused prompts and lost answers make these promises reject. That is part of the run, so only
  // the checks decide what is wrong.
  const quietly = (work: Promise<unknown>) => void work.catch(() => {})
  const steps: string[] = []
  const mute = { own: false, host: false }
  // With minus infinity the time since the host's mute is infinite, so the 500 ms rule in `mic`
  // cannot apply before a host has muted.
  let mutedByHostAt = Number.NEGATIVE_INFINITY
  let screen: Screen = world.open()
  let isOpen = true

  function close(): void {
    screen.close()
    isOpen = false
    Object.assign(mute, { own: false, host: false })
    mutedByHostAt = Number.NEGATIVE_INFINITY
  }

  // The model changes only if somebody listened; otherwise the engine never learnt of the mute.
  // The time is noted only when the host turns an unmuted user muted, not when the mute is
  // repeated.
  function hostMutes(): void {
    const muted = either()
    if (!room.sendNow('room:participant-muted', { userId: SELF, muted })) return
    if (muted && !(mute.own || mute.host)) mutedByHostAt = world.clock.now()
    mute.host = muted
  }

  function peerChanges(): void {
    const [userId, kind] = [either() ? 'a' : 'a-b', either() ? 'audio' : 'video']
    // Each person has at most one producer of a kind here: a second draw of the same pair closes
    // the first.
    const old = [...room.theirs].find(([, it]) => it.userId === userId && it.kind === kind)
    if (old) room.closeProducer(old[0])
    else room.produce(userId, kind)
  }

  const things: Record<string, [weight: number, run: () => void]> = {
    leave: [1, close],
    enter: [
      3,
      () => {
        // An open screen is replaced in only one of four draws, so that sessions live long enough
        // to get somewhere.
        if (isOpen && chance.between(0, 3) > 0) return
        close()
        screen = world.open(either() ? 'room' : 'other')
        isOpen = true
      },
    ],
    retry: [
      3,
      () => {
        // After an error a retry goes ahead at once; in other states only one draw in six restarts
        // the session.
        if (!isOpen || (world.state().connectionState !== 'error' && chance.between(0, 5) > 0))
          return
        screen.resetToIdle()
        quietly(screen.joinRoom())
      },
    ],
    start: [5, () => quietly(screen.startMedia({ video: either() }))],
    startVoice: [3, () => quietly(screen.startVoiceAtLeast({ audio: true, video: either() }))],
    stop: [
      1,
      () => {
        screen.stopMedia()
        // Stopping ends the user's own mute, but a mute by the host outlasts it.
        mute.own = false
      },
    ],
    mic: [
      6,
      () => {
        screen.toggleMic()
        // A press within 500 ms of the host's mute counts as a wish already met. Muted at 1000, a
        // press at 1200 leaves the user muted, now by own choice; a press at 1600 unmutes.
        const isMet = world.clock.now() - mutedByHostAt < 500
        if (isOpen) Object.assign(mute, { own: isMet || !(mute.own || mute.host), host: false })
      },
    ],
    host: [3, hostMutes],
    camera: [3, () => screen.toggleCam()],
    addCamera: [2, () => quietly(screen.startCamera())],
    device: [5, () => quietly(screen.switchDevice(either() ? 'audioinput' : 'videoinput', 'usb'))],
    share: [3, () => quietly(screen.startScreenShare())],
    unshare: [1, () => screen.stopScreenShare()],
    prompts: [3, () => Object.assign(devices, { isAsking: either() })],
    answer: [6, () => devices.prompts.shift()?.(chance.between(0, 4) > 0)],
    peer: [5, peerChanges],
    redirect: [
      1,
      () =>
        room.send('room:error', {
          code: 'ROOM_ON_OTHER_NODE',
          endpointUrl: either() ? 'https://second.test' : undefined,
        }),
    ],
    drop: [2, () => Object.assign(room, { isDown: either() }).drop()],
    silence: [1, room.fallSilent],
    sleep: [1, () => world.isInCall && world.sleep(either() ? 30_000 : 200_000)],
    cut: [2, () => library.report(either() ? 'failed' : 'disconnected')],
    network: [
      5,
      () => {
        room.isDown = false
        library.report('connected')
      },
    ],
    fault: [
      3,
      () => {
        const exchange = chance.pick(EXCHANGES)
        // Who is there, and what they send, a room tells only in answer to a join.
        const isLost = either() && exchange !== 'join'
        // A number delays the answer by that many milliseconds, up to 20 seconds. The new fault
        // replaces those still queued for the same request.
        room.fault(`room:${exchange}`, isLost ? 'lose' : chance.between(100, 20_000))
      },
    ],
  }

  // Null when nothing is wrong, so that checks can be chained with `??`.
  const check = (wrong: string[]) => (wrong.length > 0 ? [...wrong, ...steps.slice(-25)] : null)
  const wrong = () => check(wrongNow(world, { isMuted: mute.own || mute.host }))
  const choices = Object.entries(things).map(([name, [weight, run]]) => {
    const noted = () => {
      steps.push(name)
      run()
    }
    return [weight, noted] as const
  })

  for (let step = 0; step < STEPS; step++) {
    chance.doOne(choices)
    // Most pauses end within an exchange, where the races are.
    const pause = chance.pick([null, 0, 5, 10, 15, 30, 100, 700, 2500, 6000]) ?? null
    // No time passes and nothing is checked, so the next action meets the engine in the middle of
    // this one.
    if (pause === null) continue
    await world.advance(pause)
    steps.push(`+${pause} ms: ${world.state().connectionState}`)
    const found = wrong()
    if (found) return found
  }

  room.mend()
  library.report('connected')
  devices.isAsking = false
  // In half of the runs a prompt outlasts the session.
  if (either()) devices.answerAll(true)
  await world.advance(CALM_MS)
  // A session that has given up waits for the user, so it gets one retry on the whole network and
  // a second calm to finish in.
  if (world.state().connectionState === 'error') quietly(screen.joinRoom())
  await world.advance(CALM_MS)
  const inCalm = wrong() ?? check(wrongInCalm(world))
  close()
  // Prompts still open are granted after the screen has gone: a capture that arrives this late
  // must be released as well, or it counts as a leftover.
  devices.answerAll(true)
  await world.advance(200)
  return inCalm ?? check(world.leftovers()) ?? []
}
