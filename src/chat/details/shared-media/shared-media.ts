import { nameOrNull, untilDirectionOverride } from '#lib/direction-overrides.ts'
import { textOf, textOrNull } from '#lib/readers.ts'
import { formatMonthLabel, localizeDigits } from '#ui/time/format.ts'
import type { FileKind } from '../../media/file-labels.ts'

/** Something that was shared in a conversation, as the service tells it. */
export interface SharedMediaItem {
  attachmentId?: string | null
  messageId: string
  /** "image", "video", "voice", "audio", "link"; anything else is a file. */
  kind: string
  url?: string | null
  name?: string | null
  size?: number | null
  mime?: string | null
  durationMs?: number | null
  createdAt: string
  senderId: string
}

export interface SharedMediaPage {
  items: SharedMediaItem[]
  /** Where the next, older page ends. */
  nextCursor?: number | null
}

type KindTest = (kind: string) => boolean

const isVisual: KindTest = (kind) => kind === 'image' || kind === 'video'
const isVoice: KindTest = (kind) => kind === 'voice' || kind === 'audio'
const isLink: KindTest = (kind) => kind === 'link'

export const sharedMediaKinds = {
  media: isVisual,
  voice: isVoice,
  link: isLink,
  file: (kind: string) => !isVisual(kind) && !isVoice(kind) && !isLink(kind),
}

export const identityOf = ({ attachmentId, messageId, url }: SharedMediaItem) =>
  attachmentId || `${messageId}\0${url ?? ''}`

/** The name, the type and the link are the sender's words, and may hold direction overrides. */
const fitToShow = (item: SharedMediaItem): SharedMediaItem => ({
  ...item,
  name: item.name && nameOrNull(item.name),
  mime: item.mime && textOrNull(item.mime),
  url: item.url && untilDirectionOverride(textOf(item.url)),
})

/** All pages as one list, each thing once. */
export function flattenSharedMedia({ pages }: { pages: SharedMediaPage[] }): SharedMediaItem[] {
  const items = new Map<string, SharedMediaItem>()
  for (const item of pages.flatMap((page) => page.items)) {
    const identity = identityOf(item)
    if (!items.has(identity)) items.set(identity, fitToShow(item))
  }
  return [...items.values()]
}

const WEB_ADDRESS = /^https?:\/\//i

/** Sorts what was shared. Only what leads to the web counts as a link: a message can hold any address. */
export function splitSharedMedia(items: readonly SharedMediaItem[]) {
  const { media, voice, link, file } = sharedMediaKinds
  return {
    media: items.filter(({ kind }) => media(kind)),
    files: items.filter(({ kind }) => file(kind)),
    links: items.filter(({ kind, url }) => link(kind) && WEB_ADDRESS.test(url ?? '')),
    voice: items.filter(({ kind }) => voice(kind)),
  }
}

export type SharedMediaTab = keyof ReturnType<typeof splitSharedMedia>

export interface MediaMonth {
  label: string
  items: SharedMediaItem[]
}

export function groupByMonth(items: readonly SharedMediaItem[], language: string): MediaMonth[] {
  const months: MediaMonth[] = []
  for (const item of items) {
    const label = formatMonthLabel(item.createdAt, language)
    const latest = months[months.length - 1]
    if (latest?.label === label) latest.items.push(item)
    else months.push({ label, items: [item] })
  }
  return months
}

const UNITS = [
  [1024 ** 3, 'GB'],
  [1024 ** 2, 'MB'],
  [1024, 'KB'],
] as const

/** A size, more exact than in a bubble: here people look for what is large. */
export function formatByteSize(bytes: number, language: string): string {
  if (!Number.isFinite(bytes) || bytes < 0) return ''
  const [factor, unit] = UNITS.find(([least]) => bytes >= least) ?? [1, 'B']
  const amount = bytes / factor
  const shown = factor > 1 && amount < 10 ? amount.toFixed(1) : Math.round(amount)
  return localizeDigits(`${shown} ${unit}`, language)
}

const KINDS: readonly [FileKind, mime: RegExp, name: RegExp][] = [
  ['pdf', /pdf/, /\.pdf$/],
  ['word', /word/, /\.(docx?|rtf|odt)$/],
  ['excel', /sheet|excel|csv/, /\.(xlsx?|csv|ods)$/],
]

/** The kind of a file. More types are known here than for the card in a bubble. */
export function fileKindOf({ mime, name }: Pick<SharedMediaItem, 'mime' | 'name'>): FileKind {
  const type = (mime ?? '').toLowerCase()
  const fileName = (name ?? '').toLowerCase()
  const found = KINDS.find(([, ofType, ofName]) => ofType.test(type) || ofName.test(fileName))
  return found ? found[0] : 'other'
}
