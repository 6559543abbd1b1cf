/*
 * Turns a file's name, MIME type and size into what its card shows. The kind picks both the
 * colours and the label; files of no known kind are labelled by their ending.
 */
import type { TFunction } from 'i18next'

export type FileKind = 'pdf' | 'word' | 'excel' | 'other'

/** The square behind a file's icon, and the icon in it. */
export const fileKindColours: Record<FileKind, string> = {
  pdf: 'bg-honey-tint text-honey-deep',
  word: 'bg-info-tint text-teal',
  excel: 'bg-sage-tint text-success-text',
  other: 'bg-cream-warm text-text-secondary',
}

/**
 * Without a dot `lastIndexOf` gives -1, so the whole name comes back; `fileTypeLabel` relies on
 * this.
 */
const afterLastDot = (name: string) => name.slice(name.lastIndexOf('.') + 1)

export function attachmentFileKind(name: string, mime?: string | null): FileKind {
  const type = (mime ?? '').toLowerCase()
  const extension = afterLastDot(name.toLowerCase())
  // Either sign is enough, so 'scan' with 'application/PDF' is a PDF despite having no ending.
  if (type.includes('pdf') || extension === 'pdf') return 'pdf'
  if (type.includes('word') || /^docx?$/.test(extension)) return 'word'
  if (/excel|spreadsheetml/.test(type) || /^(xlsx?|csv)$/.test(extension)) return 'excel'
  return 'other'
}

const KIND_LABELS = { pdf: 'PDF', word: 'Word', excel: 'Excel', other: '' }

export function fileTypeLabel(
  name: string,
  mime: string | null | undefined,
  t: TFunction<'chat'>,
): string {
  const kind = KIND_LABELS[attachmentFileKind(name, mime)]
  if (kind) return kind
  const extension = afterLastDot(name)
  // 'README' equals its own "ending" and 'unfinished.' has an empty one, so both get the general
  // word.
  return extension && extension !== name ? extension.toUpperCase() : t('media.fileGeneric')
}

const KB = 1024
const MB = 1024 * KB

/** A file's size in Western digits, like the name and the type beside it. */
export function formatFileSize(bytes: number | null | undefined): string {
  if (typeof bytes !== 'number' || !Number.isFinite(bytes) || bytes < 0) return ''
  if (bytes < KB) return `${bytes} B`
  if (bytes < MB) return `${Math.round(bytes / KB)} KB`
  const megabytes = bytes / MB
  // One decimal below 100 MB, none from there on: "1.0 MB", "100 MB".
  return `${megabytes < 100 ? megabytes.toFixed(1) : Math.round(megabytes)} MB`
}
