import { refreshAttachmentDownloadUrl } from '#uploads/page-uploads.ts'
import { VideoPlayer } from '#uploads/playing/VideoPlayer.tsx'
import { useSteadyAddress } from '../../media/use-attachment-address.ts'

interface ShownMediaProps {
  kind: string
  attachmentId: string | null | undefined
  /** The newest one that works; null until it is known. */
  address: string | null
  name: string
}

/** A whole picture, or a video that plays, as large as there is room. */
export function ShownMedia({ kind, attachmentId, address, name }: ShownMediaProps) {
  const [shown, renew] = useSteadyAddress(address)
  if (!shown) return null
  if (kind === 'video') {
    const recover = async () => (attachmentId ? refreshAttachmentDownloadUrl(attachmentId) : null)
    return <VideoPlayer src={shown} fileName={name || 'video'} autoPlay onRecoverUrl={recover} />
  }
  return (
    <img
      src={shown}
      alt={name}
      onError={renew}
      className="max-h-full max-w-full rounded-sm object-contain"
    />
  )
}
