import { type SharedMediaItem, sharedMediaKinds } from './shared-media.ts'

/** Something shared that is stored as a file; links are not. */
export interface GalleryItem {
  id: string
  kind: string
  name: string
  mime?: string | null
  size?: number | null
}

export const isImageKind = (kind: string) => kind === 'image'
export const isVideoKind = (kind: string) => kind === 'video'
export const isAudioKind = sharedMediaKinds.voice

export type GalleryTab = 'media' | 'files' | 'voice'

const belongsTo: Record<GalleryTab, (kind: string) => boolean> = {
  media: sharedMediaKinds.media,
  files: (kind) => !sharedMediaKinds.media(kind) && !isAudioKind(kind),
  voice: isAudioKind,
}

export function galleryItems(items: readonly SharedMediaItem[], tab: GalleryTab): GalleryItem[] {
  return items.flatMap(({ attachmentId, kind, name, mime, size }) =>
    attachmentId && belongsTo[tab](kind)
      ? [{ id: attachmentId, kind, name: name || 'attachment', mime, size }]
      : [],
  )
}
