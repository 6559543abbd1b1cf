/*
 * Maps HTTP calls and socket signals onto the stage and comment actions of one person at one
 * event. Nearly every event route goes through actorOf, which first checks that the event belongs
 * to the room in the address. The rules on who may do what lie in the actors' methods, which
 * refuse by throwing, so a route answers OK only after its action has gone through. Subscribing
 * sets a topic on the connection, and that topic decides which events it hears.
 */
import { flag, numeral, oneOf, optional, type Shape, text, type Values } from '../ground/fields.ts'
import { route } from '../ground/router.ts'
import { signal } from '../ground/sockets.ts'
import type { Comments } from './comments.ts'
import { type EventStore, eventTopic, noSuchEvent, roomTopic } from './events.ts'
import { reasonId } from './reports.ts'
import type { Stage } from './stage.ts'
import type { RoomStore } from './store.ts'

/**
 * The event:react signal accepts nothing outside this list.
 */
export const REACTIONS = ['👏', '❤️', '👍', '😂'] as const

const EVENT = '/chat-v2/rooms/:roomId/events/:eventId'
const ofRoom = { roomId: text() }
const ofEvent = { ...ofRoom, eventId: text() }
const ofComment = { ...ofEvent, commentId: text() }
const ofPerson = { uid: text() }
const OK = { ok: true }

/** The addresses and socket events of a room's events. */
export function createEventRoutes(
  rooms: RoomStore,
  events: EventStore,
  stage: Stage,
  comments: Comments,
) {
  // Takes any object with both ids, so routes pass their params and socket handlers their body.
  function actorOf({ roomId, eventId }: Values<typeof ofEvent>, { uid }: { uid: string }) {
    // An event reached through the wrong room is answered as if it did not exist.
    if (events.get(eventId).roomId !== roomId) throw noSuchEvent()
    return {
      ...stage.actorAt(eventId, uid),
      ...comments.actorAt(eventId, uid),
      // A function, so that the visit and its checks run only when a caller asks for the event.
      event: () => events.describe(events.visit(eventId, uid).event, uid),
    }
  }

  // Builds a POST route below the event's address. What the action returns is dropped: a new
  // comment's id, for example, is not sent back, only OK.
  const post = <S extends Shape>(
    path: string,
    body: S,
    act: (actor: ReturnType<typeof actorOf>, body: Values<S>) => unknown,
  ) =>
    route('POST', `${EVENT}/${path}`, { bearer: true, params: ofEvent, body }, (call) => {
      // The cast is for the compiler, which does not link the generic shape S to the type of the
      // call's body.
      act(actorOf(call.params, call.caller), call.body as Values<S>)
      return OK
    })

  const read = { bearer: true, params: ofEvent } as const

  const routes = [
    route('GET', '/chat-v2/rooms/:roomId/events', { bearer: true, params: ofRoom }, (call) => {
      const { uid } = call.caller
      // The visit comes first, so that a refusal there stops the list from being read.
      const { roomId } = rooms.visit(call.params.roomId, uid).room
      return { events: events.ofRoom(roomId).map((event) => events.describe(event, uid)) }
    }),
    route('GET', EVENT, read, ({ params, caller }) => ({ event: actorOf(params, caller).event() })),
    route('GET', `${EVENT}/roster`, read, ({ params, caller }) => actorOf(params, caller).roster()),
    route('PUT', `${EVENT}/reminder`, { ...read, body: { enabled: flag } }, (call) => {
      actorOf(call.params, call.caller).remind(call.body.enabled)
      return { reminderSet: call.body.enabled }
    }),

    post('attend', {}, (me) => me.attend()),
    post('leave', {}, (me) => me.leave()),
    post('hand/raise', {}, (me) => me.raiseHand()),
    post('hand/lower', {}, (me) => me.lowerHand()),
    post('stage/accept', {}, (me) => me.accept()),
    post('stage/decline', {}, (me) => me.decline()),
    post('stage/self', { muted: flag }, (me, { muted }) => me.setMuted(muted)),
    post('controls/start', {}, (me) => me.start()),
    post('controls/end', {}, (me) => me.end()),
    post('controls/invite', ofPerson, (me, { uid }) => me.invite(uid)),
    post('controls/dismiss-hand', ofPerson, (me, { uid }) => me.dismissHand(uid)),
    post('controls/mute', ofPerson, (me, { uid }) => me.mute(uid)),
    post('controls/to-audience', ofPerson, (me, { uid }) => me.toAudience(uid)),
    post('controls/remove', ofPerson, (me, { uid }) => me.remove(uid)),
    post('controls/share/grant', ofPerson, (me, { uid }) => me.grantShare(uid)),
    post('controls/share/revoke', ofPerson, (me, { uid }) => me.revokeShare(uid)),
    post('controls/share/start', {}, (me) => me.startShare()),
    post('controls/share/stop', { uid: optional(text()) }, (me, { uid }) => me.stopShare(uid)),

    route(
      'GET',
      `${EVENT}/comments`,
      { ...read, query: { cursor: optional(numeral(1)) } },
      ({ params, caller, query }) => actorOf(params, caller).comments(query.cursor),
    ),
    post('comments', { text: text(), replyToId: optional(text()) }, (me, body) =>
      me.comment(body.text, body.replyToId),
    ),
    route('DELETE', `${EVENT}/comments/:commentId`, { bearer: true, params: ofComment }, (call) => {
      actorOf(call.params, call.caller).removeComment(call.params.commentId)
      return OK
    }),
    route(
      'POST',
      `${EVENT}/comments/:commentId/report`,
      { bearer: true, params: ofComment, body: { reasonId } },
      ({ params, caller, body }) => {
        actorOf(params, caller).reportComment(params.commentId, body.reasonId)
        return OK
      },
    ),
  ]

  const handlers = [
    signal('/notifications', 'room:subscribe', ofRoom, ({ caller, connection, body }) => {
      // Entering comes before the topic is set: if it throws, the connection hears nothing of the
      // room.
      rooms.enter(body.roomId, caller.uid)
      connection.topics.set(roomTopic(body.roomId), 1)
      return OK
    }),
    signal('/notifications', 'room:unsubscribe', ofRoom, ({ connection, body }) => {
      // Giving up a topic needs no check of the room, so it also works for somebody who may no
      // longer enter.
      connection.topics.delete(roomTopic(body.roomId))
      return OK
    }),
    signal('/notifications', 'event:subscribe', ofEvent, ({ caller, connection, body }) => {
      // The description is thrown away; the call is made for the visit inside it. actorOf alone
      // compares only the room and would let the person subscribe unchecked.
      actorOf(body, caller).event()
      connection.topics.set(eventTopic(body.eventId), 1)
      return OK
    }),
    signal('/notifications', 'event:unsubscribe', { eventId: text() }, ({ connection, body }) => {
      // The topic is built from the event's id alone, so no room is asked for.
      connection.topics.delete(eventTopic(body.eventId))
      return OK
    }),
    signal('/notifications', 'event:react', { ...ofEvent, emoji: oneOf(...REACTIONS) }, (sent) => {
      // The reaction goes to the connections subscribed to this event, except those of the sender.
      actorOf(sent.body, sent.caller).react(sent.body.emoji)
      return OK
    }),
  ]

  return { routes, handlers }
}
