import { FileText, Image, Mic } from 'lucide-react'
import { type ReactNode, useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#ui/controls/Tabs.tsx'
import { Dialog, DialogContent, DialogDescription, DialogTitle } from '#ui/overlays/Dialog.tsx'
import {
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
} from '#ui/overlays/Sheet.tsx'
import { useIsNarrowScreen } from '#ui/screen/use-is-narrow-screen.ts'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { GalleryLightbox } from './GalleryLightbox.tsx'
import { GalleryTile } from './GalleryTile.tsx'
import { type GalleryItem, type GalleryTab, galleryItems } from './gallery-items.ts'
import { MorePages } from './MorePages.tsx'
import { TileSkeletons } from './TileSkeletons.tsx'
import { useSharedMedia } from './use-shared-media.ts'
import '../texts.ts'

const TABS = [
  { tab: 'media', icon: <Image />, text: 'Media' },
  { tab: 'files', icon: <FileText />, text: 'Files' },
  { tab: 'voice', icon: <Mic />, text: 'Voice' },
] as const

const gridClass = 'grid-cols-2 gap-3 small:grid-cols-3 medium:grid-cols-4'

interface SharedMediaGalleryProps {
  conversationId: string
  conversationTitle: string
  /** The cover of a group: "att:" and an id, or an address. */
  coverValue?: string | null
  open: boolean
  onOpenChange: (open: boolean) => void
}

/** Every file that was shared in a conversation. */
export function SharedMediaGallery(props: SharedMediaGalleryProps) {
  const { conversationId, conversationTitle, coverValue, open, onOpenChange } = props
  const { t } = useTranslation('chat')
  const [tab, setTab] = useState<GalleryTab>('media')
  const [chosen, setChosen] = useState<GalleryItem | null>(null)
  return (
    <GalleryFrame
      open={open}
      onOpenChange={onOpenChange}
      title={conversationTitle || t('gallery.conversation')}
      description={t('gallery.sharedMedia')}
    >
      <Cover value={coverValue} />
      <Tabs
        value={tab}
        onValueChange={(value) => setTab(value as GalleryTab)}
        className="min-h-0 flex-1 gap-3"
      >
        <TabsList aria-label={t('gallery.sharedMedia')} className="h-11 flex-none medium:mx-auto">
          {TABS.map(({ tab: value, icon, text }) => (
            <TabsTrigger key={value} value={value} className="px-3 [&_svg]:size-4">
              <span aria-hidden="true">{icon}</span>
              {t(`gallery.tab${text}`)}
            </TabsTrigger>
          ))}
        </TabsList>
        <TabsContent
          value={tab}
          className="-mx-5 min-h-0 overflow-y-auto overscroll-contain px-5 pb-1"
        >
          <GalleryGrid conversationId={conversationId} tab={tab} onChoose={setChosen} />
        </TabsContent>
      </Tabs>
      {chosen && <GalleryLightbox item={chosen} onClose={() => setChosen(null)} />}
    </GalleryFrame>
  )
}

function Cover({ value }: { value: string | null | undefined }) {
  const { t } = useTranslation('chat')
  const address = useAssetUrl(value)
  if (!address) return null
  return (
    <img
      src={address}
      alt={t('gallery.groupCover')}
      className="h-28 w-full flex-none rounded-field object-cover"
    />
  )
}

interface GalleryGridProps {
  conversationId: string
  tab: GalleryTab
  onChoose: (item: GalleryItem) => void
}

function GalleryGrid({ conversationId, tab, onChoose }: GalleryGridProps) {
  const { t } = useTranslation('chat')
  const read = useSharedMedia(conversationId)
  const items = useMemo(() => galleryItems(read.data ?? [], tab), [read.data, tab])
  if (read.isLoading) return <TileSkeletons count={12} className={gridClass} />
  // Without a network the read neither runs nor fails.
  if (!read.data) return <LoadFailedPanel onRetry={() => void read.refetch()} />
  if (items.length === 0) {
    const { icon, text } = TABS.find((it) => it.tab === tab) ?? TABS[0]
    return (
      <EmptyState
        icon={icon}
        title={t(`gallery.empty${text}Title`)}
        body={t(`gallery.empty${text}Desc`)}
      />
    )
  }
  return (
    <>
      <div className={`grid ${gridClass}`}>
        {items.map((item) => (
          <GalleryTile key={item.id} item={item} onClick={() => onChoose(item)} />
        ))}
      </div>
      <MorePages read={read} label={t('gallery.loadingMore')} />
    </>
  )
}

interface GalleryFrameProps {
  open: boolean
  onOpenChange: (open: boolean) => void
  title: string
  description: string
  children: ReactNode
}

/** A sheet on phones, a wide dialog elsewhere. */
function GalleryFrame(props: GalleryFrameProps) {
  const { open, onOpenChange, title, description, children } = props
  if (useIsNarrowScreen()) {
    return (
      <Sheet open={open} onOpenChange={onOpenChange}>
        <SheetContent
          side="bottom"
          className="flex h-[calc(var(--qu-viewport-h)*0.9)] flex-col gap-3 overflow-hidden"
        >
          <SheetGrab className="mb-0" />
          <div className="flex-none pe-tap">
            <SheetTitle className="qu-cut">
              <bdi>{title}</bdi>
            </SheetTitle>
            <SheetDescription>{description}</SheetDescription>
          </div>
          {children}
        </SheetContent>
      </Sheet>
    )
  }
  return (
    <Dialog open={open} onOpenChange={onOpenChange}>
      <DialogContent className="h-[calc(var(--qu-viewport-h)*0.8)] gap-3 overflow-hidden small:max-w-[56rem]">
        <div className="flex-none px-tap text-center">
          <DialogTitle className="qu-cut">
            <bdi>{title}</bdi>
          </DialogTitle>
          <DialogDescription>{description}</DialogDescription>
        </div>
        {children}
      </DialogContent>
    </Dialog>
  )
}
