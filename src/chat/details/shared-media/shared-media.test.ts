import { expect, it } from 'vitest'
import {
  fileKindOf,
  flattenSharedMedia,
  formatByteSize,
  type SharedMediaItem,
  splitSharedMedia,
} from './shared-media.ts'

const item = (more: Partial<SharedMediaItem>): SharedMediaItem => ({
  messageId: 'm',
  kind: 'image',
  createdAt: '2026-03-21T08:00:00Z',
  senderId: 'u',
  ...more,
})

it('shows each thing once, whatever pages it is on', () => {
  const picture = item({ attachmentId: 'a' })
  const links = ['https://a.b', 'https://a.c'].map((url) => item({ kind: 'link', url }))
  const pages = [{ items: [picture, ...links] }, { items: [{ ...picture, messageId: 'n' }] }]
  expect(flattenSharedMedia({ pages })).toEqual([picture, ...links])
})

it('has a place for every kind, but for links that do not lead to the web', () => {
  const kinds = ['image', 'video', 'voice', 'audio', 'sticker'].map((kind) => item({ kind }))
  const links = ['HTTP://a.b', 'javascript:alert(1)', undefined].map((url) =>
    item({ kind: 'link', url }),
  )
  const { media, files, voice, links: shown } = splitSharedMedia([...kinds, ...links])
  expect([media, voice, files].map((list) => list.map(({ kind }) => kind))).toEqual([
    ['image', 'video'],
    ['voice', 'audio'],
    ['sticker'],
  ])
  expect(shown).toEqual([links[0]])
})

it.each([
  [0, '0 B'],
  [1023, '1023 B'],
  [1024, '1.0 KB'],
  [1536, '1.5 KB'],
  [10 * 1024, '10 KB'],
  [5 * 1024 ** 2, '5.0 MB'],
  [3 * 1024 ** 3, '3.0 GB'],
  [Number.NaN, ''],
  [-1, ''],
])('writes %d bytes as "%s"', (bytes, text) => {
  expect(formatByteSize(bytes, 'en')).toBe(text)
})

it.each([
  [{ name: 'plan.DOCX' }, 'word'],
  [{ name: 'letter.odt' }, 'word'],
  [{ mime: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet' }, 'excel'],
  [{ mime: 'application/pdf', name: 'plan.docx' }, 'pdf'],
  [{ name: 'notes.txt', mime: 'text/plain' }, 'other'],
] as const)('takes %o for a file of the kind "%s"', (file, kind) => {
  expect(fileKindOf(file)).toBe(kind)
})
