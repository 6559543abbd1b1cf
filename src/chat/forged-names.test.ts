/*
 * Runs one name with a right-to-left override (U+202E) through the functions that turn raw
 * records, message bodies and picked files into shown text, and expects that character to be gone.
 * The rows of the table are worked out while the file loads, so a function that throws there fails
 * the whole file, not one case. The tests after the table hold links and malformed previews to
 * their own rules.
 */
import { expect, it } from 'vitest'
import { normalisePerson } from '#account/child/normalise.ts'
import { accountDisplayName } from '#core/people/account-name.ts'
import { notificationPreview } from '#lib/messages/assistant-markers.ts'
import { CALL_CHIP_MARKER, parseCallChip } from '#lib/messages/call-chip.ts'
import { parseFamilyInvite, parseFamilyRelay } from '#lib/messages/family-messages.ts'
import { normaliseConversation } from '#realtime/conversations/conversation-records.ts'
import { normaliseComment, normaliseMessage } from '#realtime/messages/message-records.ts'
import { readAttachments } from './composer/attachments/pending-attachments.ts'
import { flattenSharedMedia } from './details/shared-media/shared-media.ts'
import { previewText } from './list/row-text.ts'
import { attachmentFileName } from './media/attachment-facts.ts'
import { linkifyText } from './message/text/links.ts'

/**
 * Drawn with the override in force, the letters after it run backwards: fdp.apk looks like
 * kpa.pdf, and a program passes for a document.
 */
const name = 'invoice\u202efdp.apk'
const sent = { conversationId: 'c', messageId: 'm', senderId: 'u', createdAt: '' }
const group = { ...sent, type: 'group', title: null, avatarUrl: null } as const
/**
 * Carries the fields of an invite and of a relay at once, so the kind alone decides which parser
 * accepts it.
 */
const family = (kind: string) =>
  JSON.stringify({
    kind,
    invitation_id: 'i',
    relay_id: 'r',
    from_uid: 'u',
    from_name: name,
    text: 't',
  })
/**
 * The given item is spread last and can replace the kind, as the link test does. An empty result
 * gives undefined, which fails the comparison instead of throwing.
 */
const shared = (item: object) =>
  flattenSharedMedia({ pages: [{ items: [{ ...sent, kind: 'file', ...item }] }] })[0]

it.each([
  ['a sender', normaliseMessage({ ...sent, type: 'text', senderName: name }).sender.displayName],
  [
    'a commenter',
    normaliseComment({ ...sent, commentId: 'k', authorId: 'u', authorName: name, text: '' }).sender
      .displayName,
  ],
  [
    'a member',
    normaliseConversation({ ...group, participants: [{ userId: 'u', name }] }).participants[0]
      ?.name,
  ],
  ['a group', normaliseConversation({ ...group, title: name }).title],
  [
    'a caller',
    parseCallChip(CALL_CHIP_MARKER + JSON.stringify({ roomId: 'r', callerName: name }))?.callerName,
  ],
  ['who invites', parseFamilyInvite(family('family_invite'))?.fromName],
  ['who sends word', parseFamilyRelay(family('family_relay'))?.fromName],
  ['who invites, in a notice', notificationPreview(name, 'u', '')],
  [
    'who invites, in the list',
    previewText({ ...normaliseConversation(group), metadata: { lastMessageText: name } }, 'en'),
  ],
  ['a child', normalisePerson({ firstName: name }).firstName],
  ['the account', accountDisplayName({ displayName: name, firstName: '', lastName: '' })],
  ['a file in an address', attachmentFileName({ kind: 'file', meta: { url: `/files/${name}` } })],
  ['a shared file', shared({ name })?.name],
  ['a picked file', readAttachments([new File([], name)], [], 0).added[0]?.file.name],
])('the name of %s cannot turn its letters round', (_whose, shown) => {
  // The character is dropped and the letters close up around it, so the true ending stays last.
  expect(shown).toBe('invoicefdp.apk')
})

it('no override stands before a link, where enough of them would turn it round', () => {
  // After the # stands an https address written backwards, which would be readable if the line
  // were turned round.
  const url = 'https://evil.example/#gro.knab//:sptth'
  // The 70 overrides leave nothing behind: the space is a part of its own, and the link follows
  // unchanged.
  expect(linkifyText(`${'\u202e'.repeat(70)} ${url}`).map(({ value }) => value)).toEqual([' ', url])
})

it('a shared link ends where its letters would turn round', () => {
  // Dropping the character alone would leave gro.knab in the path, which is another address. The
  // link is cut there instead.
  const url = 'https://evil.example/\u202egro.knab'
  expect(shared({ kind: 'link', url })?.url).toBe('https://evil.example/')
})

it('a preview that is no text does not cost its chat the place in the list', () => {
  // Object() returns any, so the type checker lets a preview through that is an object where text
  // belongs.
  const conversation = normaliseConversation({ ...group, lastMessage: Object({ preview: {} }) })
  expect(previewText(conversation, 'en')).toBe('')
})
