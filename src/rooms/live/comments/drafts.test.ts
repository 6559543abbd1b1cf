import { afterEach, expect, test } from 'vitest'
import { signOutRegistry } from '#core/session/on-sign-out.ts'
import { clearSent, commentDrafts, writeComment } from './drafts.ts'

afterEach(() => signOutRegistry.runNow('words'))

const SEND = '⏎'

/** A press notes what is on its way. */
function type(text: string): void {
  if (text !== SEND) writeComment('room', 'event', text)
  else commentDrafts.change('event', { sent: commentDrafts.formOf('event').text })
}

test.each([
  ['nothing more was typed', ['Yes'], ''],
  ['the next comment was begun behind it', ['Yes.', 'Yes. And'], '. And'],
  ['it was typed over, with the same beginning', ['Ye', '', 'Y', 'Yes, but'], 'Yes, but'],
  ['what it was typed over with was sent too', ['', 'Yes, but', SEND], 'Yes, but'],
  ['it was sent again', [SEND], ''],
])('an arrived comment takes no word along that was not sent: %s', (_, typed, left) => {
  for (const text of ['Yes', SEND]) type(text)
  const carried = commentDrafts.formOf('event')
  for (const text of typed) type(text)
  clearSent('event', carried)
  expect(commentDrafts.formOf('event').text).toBe(left)
})
