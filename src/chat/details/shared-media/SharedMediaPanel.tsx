import { FileText, Image, Link2, Mic } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { openExternal } from '#core/navigation/external-links.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#ui/controls/Tabs.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { formatDayMonth, formatDuration } from '#ui/time/format.ts'
import { fileKindColours } from '../../media/file-labels.ts'
import { TilePreview } from '../../media/TilePreview.tsx'
import { VoiceNotePlayer } from '../../media/voice/VoiceNotePlayer.tsx'
import { MorePages } from './MorePages.tsx'
import { PlayMark } from './PlayMark.tsx'
import { SharedMediaViewer } from './SharedMediaViewer.tsx'
import {
  fileKindOf,
  formatByteSize,
  groupByMonth,
  identityOf,
  type SharedMediaItem,
  type SharedMediaTab,
  splitSharedMedia,
} from './shared-media.ts'
import { TileSkeletons } from './TileSkeletons.tsx'
import { type SharedMediaRead, useSharedMedia } from './use-shared-media.ts'
import { useTileAddress } from './use-tile-address.ts'
import '../texts.ts'

const sharedMediaTabs = [
  { tab: 'media', label: 'tabMedia', title: 'emptyMediaT', body: 'emptyMediaB', icon: <Image /> },
  {
    tab: 'files',
    label: 'tabFiles',
    title: 'emptyFilesT',
    body: 'emptyFilesB',
    icon: <FileText />,
  },
  { tab: 'links', label: 'tabLinks', title: 'emptyLinksT', body: 'emptyLinksB', icon: <Link2 /> },
  { tab: 'voice', label: 'tabVoice', title: 'emptyVoiceT', body: 'emptyVoiceB', icon: <Mic /> },
] as const

interface SharedMediaPanelProps {
  conversationId: string
  currentUserId: string | null
  peerName: string
}

/** Everything two people have shared. It fills a column and scrolls by itself. */
export function SharedMediaPanel(props: SharedMediaPanelProps) {
  const { conversationId, currentUserId, peerName } = props
  const { t } = useTranslation('details')
  const [tab, setTab] = useState<SharedMediaTab>('media')
  const [viewed, setViewed] = useState<SharedMediaItem | null>(null)
  const read = useSharedMedia(conversationId)
  const shared = useMemo(() => splitSharedMedia(read.data ?? []), [read.data])
  const senderOf = ({ senderId }: SharedMediaItem) =>
    senderId === currentUserId ? t('you') : peerName

  return (
    <Tabs
      value={tab}
      onValueChange={(value) => setTab(value as SharedMediaTab)}
      className="min-h-0 flex-1"
    >
      <TabsList aria-label={t('mediaTitle')} className="mx-4 my-1 h-11 w-auto flex-none">
        {sharedMediaTabs.map(({ tab: value, label }) => (
          <TabsTrigger key={value} value={value} className="px-2">
            {t(label)}
          </TabsTrigger>
        ))}
      </TabsList>
      {sharedMediaTabs.map(({ tab: value, title, body, icon }) => (
        <TabsContent
          key={value}
          value={value}
          className="min-h-0 overflow-y-auto overscroll-contain px-4 pb-[calc(var(--qu-safe-bottom)+1rem)] data-[state=inactive]:hidden"
        >
          <TabBody
            read={read}
            isEmpty={shared[value].length === 0}
            empty={<EmptyState icon={icon} title={t(title)} body={t(body)} />}
          >
            <TabItems tab={value} items={shared[value]} senderOf={senderOf} onView={setViewed} />
          </TabBody>
        </TabsContent>
      ))}
      {viewed && (
        <SharedMediaViewer
          item={viewed}
          sender={senderOf(viewed)}
          onClose={() => setViewed(null)}
        />
      )}
    </Tabs>
  )
}

interface TabBodyProps {
  read: SharedMediaRead
  isEmpty: boolean
  empty: ReactNode
  children: ReactNode
}

function TabBody({ read, isEmpty, empty, children }: TabBodyProps) {
  if (read.isLoading) return <TileSkeletons count={9} className="grid-cols-3 gap-1" />
  if (!read.data) return <LoadFailedPanel onRetry={() => void read.refetch()} />
  if (isEmpty) return empty
  return (
    <>
      {children}
      <MorePages read={read} />
    </>
  )
}

interface TabItemsProps {
  tab: SharedMediaTab
  items: readonly SharedMediaItem[]
  senderOf: (item: SharedMediaItem) => string
  onView: (item: SharedMediaItem) => void
}

function TabItems({ tab, items, senderOf, onView }: TabItemsProps) {
  const { language } = useTranslation().i18n
  if (tab === 'files' || tab === 'voice') {
    return (
      <ListGroup>
        {items.map((item) =>
          tab === 'files' ? (
            <FileRow key={identityOf(item)} item={item} />
          ) : (
            <VoiceRow key={identityOf(item)} item={item} sender={senderOf(item)} />
          ),
        )}
      </ListGroup>
    )
  }
  return groupByMonth(items, language).map(({ label, items: ofMonth }) => (
    <section key={identityOf(ofMonth[0] as SharedMediaItem)} className="mb-4">
      <Eyebrow as="h3" className="mb-2">
        {label}
      </Eyebrow>
      {tab === 'media' ? (
        <div className="grid grid-cols-3 gap-1">
          {ofMonth.map((item) => (
            <MediaTile key={identityOf(item)} item={item} onPress={() => onView(item)} />
          ))}
        </div>
      ) : (
        <ListGroup>
          {ofMonth.map((item) => (
            <LinkRow key={identityOf(item)} item={item} sender={senderOf(item)} />
          ))}
        </ListGroup>
      )}
    </section>
  ))
}

interface MediaTileProps {
  item: SharedMediaItem
  onPress: () => void
}

function MediaTile({ item, onPress }: MediaTileProps) {
  const { t, i18n } = useTranslation('chat')
  const { ref, isNear, shown, renew } = useTileAddress(item.attachmentId)
  const { kind, name, durationMs } = item
  const isVideo = kind === 'video'
  return (
    <button
      ref={ref}
      type="button"
      aria-label={t('media.openNamed', { name: name || t('media.attachment') })}
      onClick={onPress}
      className={`relative aspect-square overflow-hidden rounded-sm ${shown ? 'bg-cream-warm' : 'qu-skeleton'}`}
    >
      {shown && (isNear || !isVideo) && (
        <TilePreview kind={kind} address={shown} name={name ?? ''} onError={renew} />
      )}
      {shown && isVideo && <PlayMark />}
      {isVideo && typeof durationMs === 'number' && (
        <bdi
          dir="ltr"
          className="absolute bottom-1 end-1 rounded-tail bg-own px-1 text-micro tabular-nums text-on-dark"
        >
          {formatDuration(durationMs, i18n.language)}
        </bdi>
      )}
    </button>
  )
}

function FileRow({ item }: { item: SharedMediaItem }) {
  const { t, i18n } = useTranslation('details')
  const { ref, address } = useTileAddress(item.attachmentId)
  const open = () => {
    if (address) openExternal(address)
  }
  return (
    <div ref={ref} className="flex min-h-[3.75rem] items-center gap-3 px-3 py-2">
      <span
        aria-hidden="true"
        className={`grid size-10 flex-none place-items-center rounded-sm ${fileKindColours[fileKindOf(item)]}`}
      >
        <FileText size={20} />
      </span>
      <span className="min-w-0 flex-1">
        <bdi dir="ltr" className="block truncate text-small font-semibold rtl:text-right">
          {item.name || 'file'}
        </bdi>
        <span className="block text-caption text-text-muted">
          <bdi dir="ltr">{formatByteSize(item.size ?? 0, i18n.language)}</bdi>
          {' · '}
          {formatDayMonth(item.createdAt, i18n.language)}
        </span>
      </span>
      <AppButton size="sm" variant="text" disabled={!address} onClick={open}>
        {t('openFile')}
      </AppButton>
    </div>
  )
}

function LinkRow({ item, sender }: { item: SharedMediaItem; sender: string }) {
  const { language } = useTranslation().i18n
  return (
    <a
      href={item.url ?? undefined}
      target="_blank"
      rel="noopener noreferrer nofollow"
      className="flex min-h-[3.75rem] items-center gap-3 px-3 py-2 -outline-offset-2 transition-colors duration-fast hover:bg-page"
    >
      <span
        aria-hidden="true"
        className="grid size-10 flex-none place-items-center rounded-sm bg-info-tint text-teal"
      >
        <Link2 size={20} />
      </span>
      <span className="min-w-0 flex-1">
        <bdi dir="ltr" className="block truncate text-small font-semibold text-teal rtl:text-right">
          {item.url}
        </bdi>
        <span className="flex text-caption text-text-muted">
          <bdi className="truncate">{sender}</bdi>
          <span className="flex-none whitespace-pre">
            {' '}
            · {formatDayMonth(item.createdAt, language)}
          </span>
        </span>
      </span>
    </a>
  )
}

function VoiceRow({ item, sender }: { item: SharedMediaItem; sender: string }) {
  const { language } = useTranslation().i18n
  const { ref, shown } = useTileAddress(item.attachmentId)
  const seconds = Math.max(0, Math.round((item.durationMs ?? 0) / 1000))
  return (
    <div ref={ref} className="px-3 py-2.5">
      <span className="mb-1.5 flex justify-between gap-3 text-caption text-text-muted">
        <bdi className="truncate font-semibold">{sender}</bdi>
        {formatDayMonth(item.createdAt, language)}
      </span>
      {shown ? (
        <VoiceNotePlayer src={shown} duration={seconds} />
      ) : (
        <div aria-hidden="true" className="qu-skeleton h-10" />
      )}
    </div>
  )
}
