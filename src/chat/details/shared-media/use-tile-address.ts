import { useAttachmentUrl } from '#uploads/stored/use-attachment-url.ts'
import { useSteadyAddress } from '../../media/use-attachment-address.ts'
import { useInView } from '../use-in-view.ts'

const NEAR = '300px'

/** Where a stored file can be loaded from; asked for only while its tile is near the view. */
export function useTileAddress(attachmentId: string | null | undefined) {
  const [ref, isNear] = useInView({ rootMargin: NEAR })
  /** An address that works at any moment, for who opens or saves the file. */
  const address = useAttachmentUrl(isNear ? attachmentId : null)
  /** An address that stays the same, for what is drawn already. */
  const [shown, renew] = useSteadyAddress(address)
  return { ref, isNear, address, shown, renew }
}
