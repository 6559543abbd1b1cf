import { expect, it } from 'vitest'
import {
  findMentionQuery,
  insertMention,
  type MentionMember,
  mentionCandidates,
  mentionLabel,
  splitMentions,
} from './mentions.ts'

const members: MentionMember[] = [
  { userId: 'u1', name: 'Kite Lane' },
  { userId: 'u2', name: 'Moss', username: 'green' },
  { userId: 'u3', name: 'علی‌رضا صبوری' },
  { userId: 'u4', name: 'محمّد' },
]

const marked = (text: string) =>
  splitMentions(text, members)
    .map((piece) => {
      if (piece.member) return `[${mentionLabel(piece)}]`
      return piece.unresolved ? `<${mentionLabel(piece)}>` : piece.text
    })
    .join('')

it.each([
  ['@kitelane and (@Kite)', '[@Kite Lane] and ([@Kite Lane])'],
  ['@green @u2 @nobody', '[@Moss] [@Moss] <@nobody>'],
  ['@علی‌رضا، @علیرضا و @محمّد', '[@علی‌رضا صبوری]، [@علی‌رضا صبوری] و [@محمّد]'],
  ['@علي\u200cرضا و @\u200fمحمد', '[@علی‌رضا صبوری] و [@محمّد]'],
  ['mail@moss.example, @ and @Moss.', 'mail@moss.example, @ and <@Moss.>'],
])('finds the mentions in %j', (text, expected) => {
  expect(marked(text)).toBe(expected)
})

it('offers the best matches first', () => {
  const people = ['Almond', 'Moss', 'Anna'].map((name) => ({ userId: name, name }))
  const names = (query: string, limit?: number) =>
    mentionCandidates([...people, { userId: 'x', username: 'moth' }], query, limit).map(
      ({ userId }) => userId,
    )
  expect(names('MO')).toEqual(['Moss', 'x', 'Almond'])
  expect(names('', 3)).toEqual(['x', 'Almond', 'Anna'])
})

it.each([
  ['Hello @mo', { query: 'mo', start: 6 }],
  ['«@', { query: '', start: 1 }],
  ['Hello @mo ss', null],
  ['mail@mo', null],
  ['Hello', null],
])('looks in %j for the mention being typed', (text, expected) => {
  expect(findMentionQuery(text, text.length)).toEqual(expected)
})

it('writes the first name, and the whole name where two people share it', () => {
  const sara = { userId: 's', name: 'Sara Bell' }
  const typed = { query: 'sa', start: 3 }
  expect(insertMention('Hi @sa!', typed, sara, members)).toEqual({ text: 'Hi @Sara !', caret: 9 })
  const family = [{ userId: 't', name: 'sara Amini' }, sara]
  const { text } = insertMention('Hi @sa', typed, sara, family)
  expect(text).toBe('Hi @SaraBell ')
  expect(splitMentions(text, family)[1]?.member).toBe(sara)
})

it('tells names that differ only in letters typed for each other', () => {
  const people = ['آوا', 'اوا'].map((name) => ({ userId: name, name }))
  const called = splitMentions('@اوا و @آوا', people).flatMap(({ member }) => member?.name ?? [])
  expect(called).toEqual(['اوا', 'آوا'])
})
