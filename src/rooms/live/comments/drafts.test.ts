import { afterEach, expect, test } from 'vitest'
import { signOutRegistry } from '#core/session/on-sign-out.ts'
import { clearSent, commentDrafts, writeComment } from './drafts.ts'

afterEach(() => signOutRegistry.runNow('stores'))

test.each([
  ['nothing more was typed', ['Yes'], ''],
  ['the next comment was begun behind it', ['Yes.', 'Yes. And'], '. And'],
  ['it was typed over, with the same beginning', ['Ye', '', 'Y', 'Yes, but'], 'Yes, but'],
])('an arrived comment takes no word along that was not sent: %s', (_, typed, left) => {
  writeComment('room', 'event', 'Yes')
  const carried = commentDrafts.formOf('event')
  commentDrafts.change('event', { sent: carried.text })
  for (const text of typed) writeComment('room', 'event', text)
  clearSent('event', carried)
  expect(commentDrafts.formOf('event').text).toBe(left)
})
