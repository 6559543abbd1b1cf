import { expect, it } from 'vitest'
import { normaliseAttachment, normaliseMessage } from './message-records.ts'

const wire = {
  messageId: 'm',
  conversationId: 'c',
  senderId: 'u',
  type: 'text',
  createdAt: '2026-03-01T10:00:00Z',
}

it('fills in what the service leaves out', () => {
  expect(normaliseMessage({ ...wire, senderName: '' })).toMatchObject({
    _id: 'm',
    batchId: 'c',
    sender: { userId: 'u' },
    senderName: '',
    text: '',
    attachments: [],
    reactions: [],
    replyTo: null,
    editedAt: null,
    deletedAt: null,
    expiresAt: null,
    editableUntil: null,
  })
  expect(normaliseMessage({ ...wire, senderName: '' }).sender).not.toHaveProperty('displayName')
})

it.each<object>([{ attachments: [null] }, { attachments: {} }, { body: { not: 'a text' } }])(
  'reads %j as nothing, so that its page can be read',
  (odd) => {
    expect(normaliseMessage({ ...wire, ...odd })).toMatchObject({ text: '', attachments: [] })
  },
)

it.each([
  [{}, { kind: 'file', meta: {} }],
  [{ durationMs: null }, { kind: 'file', meta: { durationMs: null } }],
  [{ name: 'invoice\u202efdp.apk' }, { kind: 'file', meta: { files: ['invoicefdp.apk'] } }],
  [{ ref: 'r' }, { kind: 'file', meta: { url: 'r' } }],
  [
    { kind: 'voice', fileId: 'f', name: 'a.wav', mime: 'audio/wav', durationMs: 1500 },
    {
      kind: 'voice',
      attachmentId: 'f',
      meta: {
        fileId: 'f',
        fileType: 'voice',
        files: ['a.wav'],
        mime: 'audio/wav',
        mimeType: 'audio/wav',
        durationMs: 1500,
        durationSec: 1.5,
      },
    },
  ],
  [
    { url: 'u', ref: 'r', thumbnail: null, thumbnailRef: 't' },
    { kind: 'file', meta: { url: 'u', relativePath: 'u', thumbnail: 't' } },
  ],
])('says of the file %o only what is known', (attachment, record) => {
  expect(normaliseAttachment(attachment)).toEqual(record)
})
