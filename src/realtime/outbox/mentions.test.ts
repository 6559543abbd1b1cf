import { beforeEach, expect, it } from 'vitest'
import { createMentions, type Mentions } from './mentions.ts'

let mentions: Mentions

beforeEach(() => {
  mentions = createMentions()
  mentions.registerMentionMembers('room', [
    { uid: 'sara', name: 'Sara Kaviani' },
    { uid: 'ali', name: 'علی صبوری' },
    { uid: 'alireza', name: 'علی‌رضا صبوری' },
    { uid: 'mohammad', name: 'محمّد' },
    { uid: 'ava', name: 'آوا محبی' },
    { uid: 'eva', name: 'اوا رستمی' },
    { uid: 'nobody', name: ' ' },
  ])
})

it.each([
  ['Sara, are you there?', undefined],
  ['@sara and @SaraKaviani', ['sara']],
  ['Ask @Sara.', ['sara']],
  ['mail@example.org', undefined],
  ['@علی‌رضا، می‌آیی؟', ['alireza']],
  ['@علیرضا و @علی', ['alireza', 'ali']],
  ['@محمّد!', ['mohammad']],
  ['@\u200fمحمد و @علي\u200cرضا', ['mohammad', 'alireza']],
  ['@آوا', ['ava']],
  ['@اوا', ['eva']],
  ['@ and @.', undefined],
])('finds in %j the people %j', (text, uids) => {
  expect(mentions.resolveMentions('room', text)).toEqual(uids)
})

it('knows nobody where no members are registered', () => {
  expect(mentions.resolveMentions('other', '@sara')).toBeUndefined()
  mentions.clearMentionMembers('room')
  expect(mentions.mentionsUser('room', '@sara', 'sara')).toBe(false)
})
