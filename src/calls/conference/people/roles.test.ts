import { expect, it } from 'vitest'
import type { ConferenceParticipant } from '#live/conference.ts'
import { deriveRaisedHands, type Moderation, optionsFor } from './roles.ts'

const run = () => {}
const IN_GROUP: Moderation = { onMute: run, onUnmute: run, onBlock: run, onUnblock: run }
const IN_ROOM: Moderation = {
  ...IN_GROUP,
  onPromoteToCoHost: run,
  onPromoteToHost: run,
  onDemoteToListener: run,
  onDemoteToCohost: run,
  onLowerHand: run,
}
const SOMEBODY = { id: 'a', userId: 'a', name: 'A', role: 'listener', isMuted: false } as const

it.each<[Partial<ConferenceParticipant>, boolean, Moderation, string]>([
  [{ role: 'attendee', isHandRaised: true }, false, IN_ROOM, 'makeCohost|mute,lowerHand|block'],
  [{ role: 'cohost' }, true, IN_ROOM, 'makeHost,demoteToListener|mute|block'],
  [{ role: 'cohost', isMuted: true }, false, IN_ROOM, 'mute,unmute|block'],
  [{ role: 'host' }, true, IN_ROOM, 'demoteToCohost|mute|block'],
  [{ isBlocked: true, isHandRaised: true }, true, IN_GROUP, 'mute|unblock'],
])('about %j, a moderator (host: %s) is offered what can be done', (facts, isHost, on, offered) => {
  const groups = optionsFor({ ...SOMEBODY, ...facts }, isHost, on)
  expect(groups.map((group) => group.map(({ name }) => name)).join('|')).toBe(offered)
})

it('keeps hands in the order they went up, also that of somebody who is not listed', () => {
  expect(deriveRaisedHands(['b', 'a'], [{ ...SOMEBODY, role: 'speaker' }])).toEqual([
    { userId: 'b', name: 'b', role: 'listener' },
    { userId: 'a', name: 'A', role: 'speaker' },
  ])
})
