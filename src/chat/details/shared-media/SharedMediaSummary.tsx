import { ChevronRight } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Card } from '#ui/lists/Card.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { TilePreview } from '../../media/TilePreview.tsx'
import { identityOf, type SharedMediaItem, splitSharedMedia } from './shared-media.ts'
import type { SharedMediaRead } from './use-shared-media.ts'
import { useTileAddress } from './use-tile-address.ts'

const TILES = 4

interface SharedMediaSummaryProps {
  read: SharedMediaRead
  onPress: () => void
}

/** What two people have shared, at a glance. It counts what has been loaded so far. */
export function SharedMediaSummary({ read, onPress }: SharedMediaSummaryProps) {
  const { t } = useTranslation('details')
  if (!read.isLoading && !read.data) {
    return (
      <Card padded={false}>
        <LoadFailedPanel compact onRetry={() => void read.refetch()} />
      </Card>
    )
  }
  return (
    <button
      type="button"
      onClick={onPress}
      className="block w-full rounded-card border border-hairline bg-card px-4 py-3.5 text-start transition-colors duration-fast hover:bg-page"
    >
      <span className="flex items-center gap-1 font-medium leading-tight">
        <span className="min-w-0 flex-1">{t('shared')}</span>
        <span className="text-small font-semibold text-teal">{t('seeAll')}</span>
        <ChevronRight
          aria-hidden="true"
          size={18}
          className="-me-1 flex-none text-text-faint rtl:-scale-x-100"
        />
      </span>
      {read.data ? (
        <SummaryBody items={read.data} />
      ) : (
        <span className="qu-skeleton mt-3 block h-16" />
      )}
    </button>
  )
}

function SummaryBody({ items }: { items: readonly SharedMediaItem[] }) {
  const { t, i18n } = useTranslation('details')
  if (items.length === 0) {
    return (
      <span className="mt-2 block text-small text-text-muted">
        <span className="block font-medium text-text-secondary">{t('noShared')}</span>
        {t('noSharedB')}
      </span>
    )
  }
  const digits = (count: number) => localizeDigits(count, i18n.language)
  const { media, files, voice } = splitSharedMedia(items)
  return (
    <>
      {media.length > 0 && (
        <span className="mt-3 grid grid-cols-4 gap-1.5">
          {media.slice(0, TILES).map((item, index) => (
            <SharedMediaSummaryTile
              key={identityOf(item)}
              item={item}
              overflow={index === TILES - 1 ? media.length - TILES : 0}
            />
          ))}
        </span>
      )}
      <span className="mt-2.5 block text-small text-text-muted">
        {[
          t('countMedia', { n: digits(media.length) }),
          t('countFile', { count: files.length, n: digits(files.length) }),
          t('countVoice', { count: voice.length, n: digits(voice.length) }),
        ].join(' · ')}
      </span>
    </>
  )
}

interface SharedMediaSummaryTileProps {
  item: SharedMediaItem
  /** How many more there are than tiles. */
  overflow: number
}

function SharedMediaSummaryTile({ item, overflow }: SharedMediaSummaryTileProps) {
  const { language } = useTranslation().i18n
  const { ref, shown, renew } = useTileAddress(item.attachmentId)
  return (
    <span
      ref={ref}
      className={`relative aspect-square overflow-hidden rounded-sm ${shown ? 'bg-cream-warm' : 'qu-skeleton'}`}
    >
      {shown && <TilePreview kind={item.kind} address={shown} onError={renew} />}
      {overflow > 0 && (
        <bdi
          dir="ltr"
          className="absolute inset-0 grid place-items-center bg-scrim font-bold text-on-dark"
        >
          +{localizeDigits(overflow, language)}
        </bdi>
      )}
    </span>
  )
}
