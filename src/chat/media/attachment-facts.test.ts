/*
 * Checks the facts that are read from an attachment's kind and metadata alone: whether it is a
 * voice note, how long it lasts, its ratio, its name and whether it is lost.
 */
import { expect, test } from 'vitest'
import type { MessageAttachment } from '#core/records/message.ts'
import {
  attachmentFileName,
  isAttachmentLost,
  isVoiceLike,
  pictureRatio,
  voiceDuration,
} from './attachment-facts.ts'

const of = (kind: string, meta: MessageAttachment['meta'] = {}) => ({ kind, meta })

// The kind decides first for pictures and videos, whatever their length or ending. For a 'file', a
// length of null counts as none, and only the last ending matters: 'note.m4a.pdf' is no sound.
test.each([
  [of('voice'), true],
  [of('file', { files: ['note.M4A'] }), true],
  [of('file', { files: ['note.bin'], fileType: 'audio' }), true],
  [of('file', { durationMs: 2500 }), true],
  [of('file', { files: ['note.m4a.pdf'], durationMs: null }), false],
  [of('video', { files: ['walk.webm'], durationMs: 2500 }), false],
  [of('image', { durationSec: 0 }), false],
])('%j is drawn as a voice note: %s', (attachment, isVoice) => {
  expect(isVoiceLike(attachment)).toBe(isVoice)
})

// Seconds win over milliseconds when both are given, so the second case is 4 and not 2.5.
test('a voice note without a length lasts a second', () => {
  expect(voiceDuration(of('voice', { durationMs: 2500 }))).toBe(2.5)
  expect(voiceDuration(of('voice', { durationMs: 2500, durationSec: 4 }))).toBe(4)
  expect(voiceDuration(of('voice'))).toBe(1)
})

// 4000 by 1000 is 4, cut to 1.78; 1000 by 4000 is 0.25, raised to 0.75. A width of 0 counts as
// unknown.
test.each([
  [4000, 1000, 1.78],
  [1000, 4000, 0.75],
  [1000, 1000, 1],
  [0, 1000, 4 / 3],
  [undefined, undefined, 4 / 3],
])('a picture of %s by %s is drawn in the ratio %s', (width, height, ratio) => {
  expect(pictureRatio(of('image', { width, height }))).toBe(ratio)
})

test('an older message names its file by its address, if that may be used', () => {
  const folder = of('image', { url: 'https://files.example/2024/' })
  expect(attachmentFileName(folder)).toBe('')
  expect(isAttachmentLost(folder)).toBe(false)
  expect(attachmentFileName(of('image', { url: 'att1', fileId: 'att1' }))).toBe('file')
  expect(isAttachmentLost(of('image', { relativePath: 'uploads/a.png' }))).toBe(true)
  expect(isAttachmentLost(of('image', { relativePath: 'uploads/a.png', fileId: 'att1' }))).toBe(
    false,
  )
})
