/*
 * Checks which changes let a drawn message stay as it is. Each case lays one change over the same
 * base props and compares the two sets with `isSameBubble`.
 */
import { expect, it } from 'vitest'
import { normaliseMessage } from '#realtime/messages/message-records.ts'
import { isSameBubble, type MessageBubbleProps } from './message-bubble-props.ts'

const message = normaliseMessage({
  ...{ messageId: 'm', conversationId: 'g', senderId: 'a', type: 'text', body: 'Hello' },
  createdAt: '2026-03-01T10:00:00Z',
})
const props: MessageBubbleProps = {
  ...{ message, isOwn: false, conversationId: 'g', conversationType: 'group', participants: [] },
  // The spread in the test carries this very function over. A case that brings another arrow with
  // the same body still counts as changed, because functions are compared by identity.
  onOpenComments: () => undefined,
}

// An empty `reactions` list is change enough: a new array is `===` to no other.
it.each([
  ['the service counts it', { message: { ...message, serverSeq: 7 } }, true],
  ['the list was read again', { careGroup: null, onOpenInfo: () => undefined }, true],
  ['somebody reacts', { message: { ...message, reactions: [] } }, false],
  ['it was seen', { readStatus: 'seen' }, false],
  ['the window has changed', { onOpenComments: () => undefined }, false],
  ['it can no longer be commented on', { onOpenComments: undefined }, false],
] satisfies [string, Partial<MessageBubbleProps>, boolean][])(
  'when %s: is a message left as it is drawn?',
  (_, change, isSame) => {
    expect(isSameBubble(props, { ...props, ...change })).toBe(isSame)
  },
)
