import { classifyMediaError } from '#live/capture/errors.ts'
import { permissionStateOf } from '#live/capture/explainer.ts'
import { stopTracks } from '#live/capture/tracks.ts'

type Permission = 'checking' | 'prompt' | 'denied' | 'granted'

export interface Device {
  kind: 'audioinput' | 'videoinput'
  deviceId: string
  /** Empty until the browser has been allowed to open it. */
  label: string
  /** Among all devices, from 1: it stands in for a missing label. */
  position: number
}

export interface Access {
  permission: Permission
  devices: Device[]
}

const DENIED: Access = { permission: 'denied', devices: [] }

export async function listDevices(): Promise<Device[]> {
  try {
    const all = await navigator.mediaDevices.enumerateDevices()
    return all.flatMap(({ kind, deviceId, label }, index) =>
      deviceId && kind !== 'audiooutput' ? { kind, deviceId, label, position: index + 1 } : [],
    )
  } catch {
    return []
  }
}

/** Asks nobody and opens nothing. */
export async function checkAccess(): Promise<Access> {
  const states = await Promise.all((['camera', 'microphone'] as const).map(permissionStateOf))
  if (states.includes('denied')) return DENIED
  const devices = await listDevices()
  const isGranted = states.every((it) => it === 'granted') || devices.some(({ label }) => label)
  return { permission: isGranted ? 'granted' : 'prompt', devices }
}

async function openBriefly(video: boolean): Promise<Access> {
  stopTracks(await navigator.mediaDevices.getUserMedia({ audio: true, video }))
  return { permission: 'granted', devices: await listDevices() }
}

/** Makes the browser ask. Whatever opens for that is closed at once. */
export async function requestAccess(isStillWanted: () => boolean): Promise<Access> {
  try {
    return await openBriefly(true)
  } catch (error) {
    console.error('[GoLiveDialog] Permission request failed:', error)
    const { code } = classifyMediaError(error)
    const lacksCamera = code === 'DEVICE_NOT_FOUND' || code === 'DEVICE_IN_USE'
    if (!isStillWanted() || !(lacksCamera || code === 'CONSTRAINTS_NOT_SATISFIED')) return DENIED
    return openBriefly(!lacksCamera).catch(() => DENIED)
  }
}

/** The remembered device while it is there, else the first of its kind. */
export function chosenAmong(devices: readonly Device[], kind: Device['kind'], remembered?: string) {
  const ids = devices.filter((it) => it.kind === kind).map(({ deviceId }) => deviceId)
  return ids.find((id) => id === remembered) ?? ids[0]
}
