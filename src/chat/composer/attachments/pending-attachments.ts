import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'

/** A picked file, waiting for the next message. */
export interface PendingAttachment {
  id: string
  /** Tells whether the same file is picked again. */
  fingerprint: string
  file: File
  kind: 'image' | 'video' | 'file'
  /** A local address, for what can be shown. */
  previewUrl?: string
}

const MOST_VIDEO_MEGABYTES = 512

const isTooLarge = ({ type, size }: File) =>
  type.startsWith('video/') && size > MOST_VIDEO_MEGABYTES * 1024 * 1024

function kindOf({ type }: File): PendingAttachment['kind'] {
  if (type.startsWith('image/')) return 'image'
  return type.startsWith('video/') ? 'video' : 'file'
}

/** A file that was saved from elsewhere may bring a forged name along. */
function withTrueName(file: File): File {
  const name = withoutDirectionOverrides(file.name)
  const { type, lastModified } = file
  return name === file.name ? file : new File([file], name, { type, lastModified })
}

/** The one file that the assistant takes. */
export function fileForAssistant(files: readonly File[]): File | undefined {
  return files.find(({ type }) => type.startsWith('image/') || type === 'application/pdf')
}

/** Sorts out what is new and may be sent. `tooLarge` names the files that may not. */
export function readAttachments(
  files: readonly File[],
  known: readonly PendingAttachment[],
  now: number,
): { added: PendingAttachment[]; tooLarge: string[] } {
  const fingerprints = new Set(known.map(({ fingerprint }) => fingerprint))
  const added: PendingAttachment[] = []
  const tooLarge: string[] = []
  for (const file of files.map(withTrueName)) {
    const fingerprint = [file.name, file.size, file.lastModified].join('-')
    if (isTooLarge(file)) {
      tooLarge.push(`${file.name} (max ${MOST_VIDEO_MEGABYTES}MB)`)
    } else if (!fingerprints.has(fingerprint)) {
      fingerprints.add(fingerprint)
      added.push({ id: `${fingerprint}-${now}`, fingerprint, file, kind: kindOf(file) })
    }
  }
  return { added, tooLarge }
}
