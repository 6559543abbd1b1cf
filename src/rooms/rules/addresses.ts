import { publicBase } from '#core/config/public-base.ts'
import { joinPathId } from '#lib/path-segment.ts'

const room = (roomId: string) => joinPathId('/rooms', roomId)

/** Ids come from links that anybody can write: none goes into an address as it is. */
export const roomPaths = {
  directory: '/rooms',
  publicEvents: '/rooms?tab=events',
  room,
  details: (roomId: string) => `${room(roomId)}/details`,
  manage: (roomId: string) => `${room(roomId)}/manage`,
  event: (roomId: string, eventId: string) => joinPathId(`${room(roomId)}/events`, eventId),
  live: (roomId: string, eventId: string) => joinPathId(`${room(roomId)}/live`, eventId),
}

const withoutScheme = (url: string) => url.replace(/^https?:\/\//, '')

export const roomShareUrl = (roomId: string) => joinPathId(`${publicBase()}/r`, roomId)
export const roomShareDisplayUrl = (roomId: string) => withoutScheme(roomShareUrl(roomId))

export const eventShareUrl = (eventId: string) => joinPathId(`${publicBase()}/events`, eventId)
export const eventShareDisplayUrl = (eventId: string) => withoutScheme(eventShareUrl(eventId))
