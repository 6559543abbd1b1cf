import { expect, it } from 'vitest'
import { resolveChatFeatures } from './chat-features.ts'

it.each([
  ['room', {}, true, { header: false, seenReceipts: false, comments: false }],
  ['room', { comments: true }, false, { comments: true, quickReactionsOnly: true }],
  ['group', { header: true }, true, { header: true, memberProfile: true }],
  [
    'group',
    { memberProfile: false, header: undefined },
    true,
    { header: false, memberProfile: false },
  ],
] as const)(
  'gives a chat of type "%s" that asks for %o what it needs',
  (type, wanted, embedded, features) => {
    expect(resolveChatFeatures(type, wanted, embedded)).toMatchObject(features)
  },
)

it.each(['forum', 'constructor'])('gives the unknown type "%s" what is usual', (type) => {
  expect(resolveChatFeatures(type as 'group')).toEqual(resolveChatFeatures('channel'))
})
