import { expect, test } from 'vitest'
import { workTime } from '../../../services/testing/work-time.ts'
import {
  cleanBotPreview,
  cleanBotText,
  extractOpenClientTargets,
  extractOpenPageTarget,
  notificationPreview,
} from './assistant-markers.ts'

const ASSISTANT = 'fbot_quorel'

const tooLong = `OPEN-CLIENT journey:${'a'.repeat(161)}`

test.each([
  ['Here is the plan.\nOPEN-PAGE centre-plan', 'Here is the plan.'],
  ['  OPEN-PAGE today \r\nHello\nOPEN-PAGE faq', 'Hello'],
  ['Hello\nOPEN-PAGE', 'Hello'],
  ['Hello\nOPEN-PAGES today', 'Hello\nOPEN-PAGES today'],
  ['Sara:\nOPEN-CLIENT journey:p1\nOPEN-CLIENT journey:p_2.x\nReza', 'Sara:\nReza'],
  [`Sara\n${tooLong}`, `Sara\n${tooLong}`],
  ['Sara\nOPEN-CLIENT  journey:p1', 'Sara\nOPEN-CLIENT  journey:p1'],
  ['Shall I?\nACT-AB12CD\nTell me.', 'Shall I?\nTell me.'],
  ['Shall I ACT-AB12CD do it?', 'Shall I do it?'],
  ['Shall I ACT-AB12CD  ACT-XY34ZW do it?', 'Shall I do it?'],
  ['آیا لغو کنم؟ ACT-AB12CD', 'آیا لغو کنم؟'],
  ['ACT-AB12CDE ACT-ab12cd xACT-AB12CD', 'ACT-AB12CDE ACT-ab12cd xACT-AB12CD'],
  ['  Nothing to hide  ', '  Nothing to hide  '],
  ['Cut ACT-AB', 'Cut ACT-AB'],
])('a bot that writes %j shows %j', (text, shown) => {
  expect(cleanBotText(text, ASSISTANT)).toBe(shown)
  expect(cleanBotText(text, 'somebody')).toBe(text)
})

test.each([
  ['Shall I? ACT-', 'Shall I?'],
  ['Shall I? ACT-AB12C', 'Shall I?'],
  ['Shall I? ACT', 'Shall I? ACT'],
  ['Look here\nOPEN-PAGE centre-pl', 'Look here'],
  ['Look here OPEN-PAGES', 'Look here'],
  ['Look here\nOPEN-PA', 'Look here\nOPEN-PA'],
  ['OPEN-CLIENT journey:p1\nSara\nOPEN-CLIENT', 'Sara'],
  ['Sara\nOPEN-CLIENT', 'Sara\nOPEN-CLIENT'],
])('a preview cut to %j shows %j', (preview, shown) => {
  expect(cleanBotPreview({ participants: [{ userId: ASSISTANT }] }, preview)).toBe(shown)
  expect(cleanBotPreview({ participants: [{ userId: 'somebody' }] }, preview)).toBe(preview)
})

test('a message offers one page, and up to three children', () => {
  expect(extractOpenPageTarget('Hello\n OPEN-PAGE  centre-plan \nBye')).toBe('centre-plan')
  for (const text of [
    'OPEN-PAGE today\nOPEN-PAGE faq',
    'OPEN-PAGE today faq',
    'OPEN-PAGE elsewhere',
    'OPEN-PAGE',
    'See OPEN-PAGE today',
  ]) {
    expect(extractOpenPageTarget(text)).toBeNull()
  }
  const lines = ['b', 'a', 'b', 'c', 'd'].map((id) => `OPEN-CLIENT journey:${id}`)
  expect(extractOpenClientTargets(lines.join('\n'))).toEqual([
    'journey:b',
    'journey:a',
    'journey:c',
  ])
})

test('a notification shows the beginning, or says that there is a message', () => {
  expect(notificationPreview('OPEN-PAGE today', ASSISTANT, 'New message')).toBe('New message')
  expect(notificationPreview('a'.repeat(90), 'somebody', '')).toBe('a'.repeat(90))
  expect(notificationPreview('a'.repeat(91), 'somebody', '')).toBe(`${'a'.repeat(90)}...`)
})

test('a long run of blanks does not stop the page', () => {
  const blanks = ' '.repeat(40_000)
  const text = `a${blanks}b${blanks}ACT-AB12CD${blanks}OPEN-PAGE${blanks}x OPEN-CLIENT ${blanks}ACT-`
  const start = workTime()
  cleanBotText(text, ASSISTANT)
  cleanBotPreview({ participants: [{ userId: ASSISTANT }] }, text)
  extractOpenPageTarget(`OPEN-PAGE${blanks}x${blanks}y`)
  extractOpenClientTargets(`${blanks}OPEN-CLIENT journey:a${blanks}b`)
  expect(workTime() - start).toBeLessThan(200)
})
