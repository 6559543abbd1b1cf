import { expect, it } from 'vitest'
import {
  flattenReactions,
  reactionEmojiAt,
  shortUserId,
  summariseReactions,
  toggleReaction,
} from './reactions.ts'

/** Both people are "ali001" in their short form. */
const ALI = 'ali-of-tehran-001'
const OTHER_ALI = 'ali-of-shiraz-001'

it.each([
  ['abcde', 'abcde'],
  ['abcdef', 'abcdef'],
  ['abcdefg', 'abcefg'],
])('shortens %s to %s', (id, short) => expect(shortUserId(id)).toBe(short))

it.each([
  [30, '⭐'],
  [31, '❓'],
  [-1, '❓'],
  [2.5, '❓'],
])('shows the code %d as %s', (code, emoji) => expect(reactionEmojiAt(code)).toBe(emoji))

it('counts reactions, and knows the person’s own among those of people with a like id', () => {
  const reactions = flattenReactions({ [ALI]: [3, 5], [OTHER_ALI]: [3], nobody: null })
  expect(summariseReactions(reactions, OTHER_ALI)).toEqual([
    { reaction: 3, count: 2, hasCurrentUser: true },
    { reaction: 5, count: 1, hasCurrentUser: false },
  ])
  expect(toggleReaction(reactions, 7, OTHER_ALI)).toMatchObject([
    { userId: ALI, reaction: 3 },
    { userId: ALI, reaction: 5 },
    { userId: OTHER_ALI, reaction: 7 },
  ])
})

it('takes nothing but numbers for reactions', () => {
  const sent = JSON.parse('{ "a": ["constructor", 2], "b": "length" }')
  expect(flattenReactions(sent)).toMatchObject([{ reaction: 2, userId: 'a' }])
})
