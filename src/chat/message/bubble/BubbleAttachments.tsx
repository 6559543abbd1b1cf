/*
 * Draws a message's attachments in their given order, each in a wrapper whose margins follow from
 * its kind. A press on a preview goes to onOpenMedia together with the attachment's fileId, which
 * the view itself does not pass on.
 */
import type { MessageAttachment } from '#core/records/message.ts'
import type { MediaType } from '#ui/url-modal.ts'
import { AttachmentView } from '../../media/AttachmentView.tsx'
import { isVoiceLike } from '../../media/attachment-facts.ts'

interface BubbleAttachmentsProps {
  attachments: readonly MessageAttachment[]
  isOwn: boolean
  autoPlay: boolean
  /**
   * If this is left out, a press on a preview does nothing.
   */
  onOpenMedia?: (address: string, type: MediaType, fileId?: string | null) => void
}

/** Pictures reach nearer to the edge than text does. */
function placeOf(attachment: MessageAttachment): string {
  // Asked before the kind, so that whatever counts as voice never gets the margins of a picture.
  if (isVoiceLike(attachment)) return '-mx-1 my-0.5'
  const isPicture = attachment.kind === 'image' || attachment.kind === 'video'
  // The negative side margins reach into the bubble's padding, and a picture that comes first
  // moves up as well.
  return isPicture ? '-mx-2.5 mb-1 mt-1.5 first:-mt-1' : 'my-1'
}

export function BubbleAttachments({
  attachments,
  isOwn,
  autoPlay,
  onOpenMedia,
}: BubbleAttachmentsProps) {
  return attachments.map((attachment, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: a message never changes their order.
    <div key={index} className={placeOf(attachment)}>
      <AttachmentView
        attachment={attachment}
        isOwn={isOwn}
        autoPlay={autoPlay}
        onPreviewClick={(address, type) => onOpenMedia?.(address, type, attachment.meta.fileId)}
      />
    </div>
  ))
}
