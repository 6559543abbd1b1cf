import { profile, withoutTrailingSlashes } from './profile.ts'

const THIS_DEVICE = ['localhost', '127.0.0.1', '[::1]']

/**
 * What a link begins with that somebody passes on. It is opened on another device, where the Android shell's own
 * origin leads nowhere.
 */
export function publicBase(): string {
  const { origin, protocol, hostname } = globalThis.location
  const isPublic = protocol === 'https:' && !THIS_DEVICE.includes(hostname)
  return withoutTrailingSlashes(isPublic ? origin : profile.apiBases.app || origin)
}
