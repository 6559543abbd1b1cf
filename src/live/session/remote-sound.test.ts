/*
 * Drives `playRemoteSound` with fake elements and a `refusal` that is switched between two errors
 * and none, and watches whether the request for a touch stands. Streams enter through the store;
 * `clock.advance` runs the retry of once a second and lets rejected `play` calls arrive. The steps
 * build on one another within one session, from a refusal that a touch would not lift, through the
 * request and the touch, to a pause and the end.
 */
import { expect, it, vi } from 'vitest'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { createConferenceStore } from '../conference-store.ts'
import { Lifetime } from '../lifetime.ts'
import { FakeStream, FakeTrack } from '../testing/fake-media.ts'
import { playRemoteSound, type SoundElement } from './remote-sound.ts'

it('asks for a touch while the browser refuses sound, and starts everybody within it', async () => {
  vi.stubGlobal('MediaStream', FakeStream)
  const clock = createFakeClock()
  const store = createConferenceStore()
  const session = new Lifetime()
  const touches = new Set<() => void>()
  const elements = new Set<SoundElement>()
  const asked = { times: 0, stands: false }
  let refusal: Error | null = new DOMException('Busy', 'AbortError')
  playRemoteSound(
    {
      ...{ store, clock },
      addSoundElement() {
        const element: SoundElement = {
          srcObject: null,
          paused: true,
          async play() {
            if (refusal) throw refusal
            Object.assign(element, { paused: false })
            // It settles with the first sound, and these speakers are silent.
            await new Promise(() => {})
          },
          remove: () => void elements.delete(element),
        }
        elements.add(element)
        return element
      },
      keepSoundOpen: () => () => {},
      askForTouch() {
        asked.times++
        asked.stands = true
        return () => {
          asked.stands = false
        }
      },
      onTouch(run) {
        touches.add(run)
        return () => void touches.delete(run)
      },
    },
    session,
  )
  // Makes new tracks at each call, so a name that stays still gets a new element in place of its
  // old one.
  const receive = (...names: string[]) =>
    store.setState({
      remoteStreams: new Map(
        names.map((name) => [
          name,
          new FakeStream([new FakeTrack('audio', name)]) as unknown as MediaStream,
        ]),
      ),
    })
  const heard = () => [...elements].filter(({ paused }) => !paused).length

  receive('sara', 'amir')
  await clock.advance(2000)
  expect(asked.stands, 'a touch would not help').toBe(false)

  // Both elements are refused at their next retry, within 1000 ms, yet `times` stays at 1 because
  // one request serves them together.
  refusal = new DOMException('Untouched', 'NotAllowedError')
  await clock.advance(5000)
  expect(asked).toEqual({ times: 1, stands: true })
  receive()
  await clock.advance(0)
  expect(asked.stands, 'nobody is there to be heard').toBe(false)

  receive('sara', 'amir')
  await clock.advance(0)
  expect(asked.stands).toBe(true)
  // The browser allows it only while the touch is handled.
  refusal = null
  for (const touch of touches) touch()
  // Refusing again at once proves that both `play` calls were made within the touch: one put off
  // to a later tick would be refused.
  refusal = new DOMException('Untouched', 'NotAllowedError')
  await clock.advance(0)
  expect(heard()).toBe(2)
  expect(asked.stands).toBe(false)

  // The set keeps insertion order, and the first pair was removed when nobody was received, so
  // this is the element of the later sara.
  const [sara] = elements
  const setPaused = async (paused: boolean) => {
    Object.assign(sara ?? {}, { paused })
    await clock.advance(1000)
  }
  await setPaused(true)
  expect(asked.stands, 'one of them is not heard').toBe(true)
  await setPaused(false)
  expect(asked.stands, 'after a phone call the system plays on by itself').toBe(false)
  await setPaused(true)
  receive('amir')
  expect(asked.stands, 'only who is heard has stayed').toBe(false)

  session.end()
  expect([touches.size, elements.size]).toEqual([0, 0])
})
