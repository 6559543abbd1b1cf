/*
 * Checks how a name and a MIME type lead to a kind and a label, and how sizes are rounded.
 */
import type { TFunction } from 'i18next'
import { expect, test } from 'vitest'
import { attachmentFileKind, fileTypeLabel, formatFileSize } from './file-labels.ts'

/**
 * Returns the key itself, so the general label appears as 'media.fileGeneric'.
 */
const t = ((key: string) => key) as unknown as TFunction<'chat'>

test.each([
  ['report.final.docx', undefined, 'word', 'Word'],
  ['data.CSV', undefined, 'excel', 'Excel'],
  ['scan', 'application/PDF', 'pdf', 'PDF'],
  ['letter', 'application/vnd.ms-word', 'word', 'Word'],
  ['archive.tar.gz', undefined, 'other', 'GZ'],
  ['.env', undefined, 'other', 'ENV'],
  ['README', undefined, 'other', 'media.fileGeneric'],
  ['unfinished.', undefined, 'other', 'media.fileGeneric'],
])('%s (%s) is of the kind %s, labelled %s', (name, mime, kind, label) => {
  expect(attachmentFileKind(name, mime)).toBe(kind)
  expect(fileTypeLabel(name, mime, t)).toBe(label)
})

const MB = 1024 * 1024

// The unit is chosen before rounding: one byte less than a megabyte still reads in KB, as 1024.
// Sizes that make no sense give an empty text.
test.each([
  [0, '0 B'],
  [1536, '2 KB'],
  [MB - 1, '1024 KB'],
  [MB, '1.0 MB'],
  [100 * MB, '100 MB'],
  [-1, ''],
  [Number.NaN, ''],
  [null, ''],
])('%s bytes read "%s"', (bytes, label) => {
  expect(formatFileSize(bytes)).toBe(label)
})
