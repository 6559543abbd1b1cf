import { FileText, Image, Link2, Mic } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#ui/controls/Tabs.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { FileRow } from './FileRow.tsx'
import { LinkRow } from './LinkRow.tsx'
import { MediaTile } from './MediaTile.tsx'
import { MorePages } from './MorePages.tsx'
import { SharedMediaViewer } from './SharedMediaViewer.tsx'
import {
  groupByMonth,
  identityOf,
  type SharedMediaItem,
  type SharedMediaTab,
  splitSharedMedia,
} from './shared-media.ts'
import { TileSkeletons } from './TileSkeletons.tsx'
import { type SharedMediaRead, useSharedMedia } from './use-shared-media.ts'
import { VoiceRow } from './VoiceRow.tsx'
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
  firstTab?: SharedMediaTab
}

/** Everything two people have shared. It fills a column and scrolls by itself. */
export function SharedMediaPanel(props: SharedMediaPanelProps) {
  const { conversationId, currentUserId, peerName, firstTab = 'media' } = props
  const { t } = useTranslation('details')
  const [tab, setTab] = useState<SharedMediaTab>(firstTab)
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
