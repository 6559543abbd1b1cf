import { isPathSegment } from '#lib/path-segment.ts'
import { fieldsOf, textOf } from '#lib/readers.ts'
import { safeHttpUrl } from '#lib/safe-http-url.ts'

const JOIN_URL_MAX_LENGTH = 2048
const JOIN_ID_PATTERN = /^[A-Za-z0-9_:.-]{1,200}$/

/** Where an online session takes place. */
export type JoinDescriptor =
  | {
      kind: 'external_url'
      /** The address as the centre wrote it, to be shown. */
      url: string
      /** The address to be linked: "https:host/x" would be read as a path of our own page. */
      href: string
    }
  | { kind: 'quorel_hosted'; roomId: string; eventId: string }

function isSafeJoinUrl(url: string): boolean {
  if (url.length > JOIN_URL_MAX_LENGTH || url !== url.trim() || !safeHttpUrl(url)) return false
  const { protocol, username, password } = new URL(url)
  return protocol === 'https:' && !username && !password
}

const isJoinId = (id: string) => JOIN_ID_PATTERN.test(id) && isPathSegment(id)

export function parseJoinDescriptor(value: unknown): JoinDescriptor | null {
  const { kind, ...place } = fieldsOf(value)
  if (kind === 'external_url') {
    const url = textOf(place.url)
    return isSafeJoinUrl(url) ? { kind, url, href: new URL(url).href } : null
  }
  const [roomId, eventId] = [textOf(place.roomId), textOf(place.eventId)]
  const isHosted = kind === 'quorel_hosted' && isJoinId(roomId) && isJoinId(eventId)
  return isHosted ? { kind, roomId, eventId } : null
}
