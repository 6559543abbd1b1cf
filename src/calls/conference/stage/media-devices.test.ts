import { afterEach, expect, it, vi } from 'vitest'
import { checkAccess, chosenAmong, listDevices, requestAccess } from './media-devices.ts'

afterEach(() => vi.unstubAllGlobals())

const listing = (label: string) => async () => [
  { kind: 'audiooutput', deviceId: 'speaker', label },
  { kind: 'audioinput', deviceId: 'a', label },
  { kind: 'videoinput', deviceId: '', label },
  { kind: 'audioinput', deviceId: 'b', label },
]

it.each([
  ['granted', 'granted', '', 'granted'],
  ['denied', 'granted', 'Headset', 'denied'],
  ['prompt', 'granted', 'Headset', 'granted'],
  ['unknown', 'unknown', '', 'prompt'],
])('camera %s, microphone %s, label "%s": %s', async (camera, microphone, label, permission) => {
  async function query({ name }: { name: string }) {
    if (camera === 'unknown') throw new TypeError(name)
    return { state: name === 'camera' ? camera : microphone }
  }
  const mediaDevices = { enumerateDevices: listing(label) }
  vi.stubGlobal('navigator', { permissions: { query }, mediaDevices })
  expect(await checkAccess()).toMatchObject({ permission })
})

it.each([
  [['NotFoundError'], true, [true, false], 'granted'],
  [['NotFoundError'], false, [true], 'denied'],
  [['NotReadableError'], true, [true, false], 'granted'],
  [['OverconstrainedError', 'OverconstrainedError'], true, [true, true], 'denied'],
  [['NotAllowedError'], true, [true], 'denied'],
])('after %j, still wanted: %s, has asked for video %j', async (fails, isWanted, asked, result) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const stop = vi.fn()
  const videos: boolean[] = []
  async function getUserMedia({ video }: { video: boolean }) {
    const failure = fails[videos.push(video) - 1]
    if (failure) throw new DOMException('', failure)
    return { getTracks: () => [{ stop }] }
  }
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia, enumerateDevices: listing('x') } })
  const { permission } = await requestAccess(() => isWanted)
  expect([videos, permission]).toEqual([asked, result])
  expect(stop).toHaveBeenCalledTimes(result === 'granted' ? 1 : 0)
})

it('keeps a choice while its device is there, and none of a kind without devices', async () => {
  vi.stubGlobal('navigator', { mediaDevices: { enumerateDevices: listing('') } })
  const devices = await listDevices()
  expect(devices.map(({ position }) => position)).toEqual([2, 4])
  expect(['b', 'gone'].map((id) => chosenAmong(devices, 'audioinput', id))).toEqual(['b', 'a'])
  expect(chosenAmong(devices, 'videoinput', 'gone')).toBeUndefined()
})
