import { expect, test } from 'vitest'
import { isPageHeld } from '#core/page/hold-page.ts'
import { signOutRegistry } from '#core/session/on-sign-out.ts'
import { draftReply, draftTicket, moveReplyToNewTicket, useTicketDrafts } from './ticket-drafts.ts'

test('what is written is kept, and holds the page, until its writer signs out', () => {
  draftReply('closed', 'It happened again')
  expect(isPageHeld()).toBe(true)
  draftReply('other', 'Thank you')
  draftTicket({ body: 'Begun earlier' })
  moveReplyToNewTicket('closed')
  expect(useTicketDrafts.getState().body).toBe('Begun earlier\n\nIt happened again')

  signOutRegistry.runNow('stores')
  expect(useTicketDrafts.getState()).toMatchObject({ body: '', replies: new Map() })
  expect(isPageHeld()).toBe(false)
})
