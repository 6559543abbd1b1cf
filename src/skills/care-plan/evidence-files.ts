import { apiClient } from '#core/http/api-client.ts'
import { statusOf } from '#core/http/failure.ts'
import { pathSegment } from '#lib/path-segment.ts'
import {
  attachmentsBase,
  refreshAttachmentDownloadUrl,
  uploadUnchanged,
} from '#uploads/page-uploads.ts'
import { AttachmentError } from '#uploads/sending/attachments-client.ts'
import { useSteadyAttachmentUrl } from '#uploads/stored/use-attachment-url.ts'
import type { EvidenceKind } from './records.ts'

const NAMESPACE = 'care-evidence'
/** A browser that cannot decode a video may never say so. */
const METADATA_WAIT_MS = 5000

/** Sends the file as it is, and holds the page meanwhile. A sign-out ends it. */
export async function uploadEvidenceFile(
  file: File,
  childRef: string,
  planItemId: string,
  kind: EvidenceKind,
  onProgress: (percent: number) => void,
): Promise<{ objectId: string }> {
  const { attachmentId } = await uploadUnchanged(file, {
    conversationId: `${NAMESPACE}:${childRef}`,
    initFields: { namespace: NAMESPACE, childRef, planItemId },
    alwaysTyped: true,
    kind,
    onProgress,
  })
  return { objectId: attachmentId }
}

export async function deleteEvidenceObject(objectId: string): Promise<void> {
  await apiClient.delete(`${attachmentsBase}/${pathSegment(objectId)}`).catch((failure) => {
    const status = statusOf(failure)
    if (status !== 404) throw new AttachmentError('evidence delete', status)
  })
}

// Evidence shares the signed addresses of all stored files, which a sign-out forgets.

/** Another address for a player whose own has stopped working. Null when there is none. */
export const freshEvidenceDownloadUrl = refreshAttachmentDownloadUrl
/** The address of a piece: null until it is known, and never that of another. Asks nothing without an id. */
export const useEvidenceUrl = useSteadyAttachmentUrl

/** The length of a video in seconds; null when this browser cannot tell. Never fails. */
export function videoDurationOf(file: Blob): Promise<number | null> {
  return new Promise<number | null>((resolve) => {
    const video = document.createElement('video')
    const address = URL.createObjectURL(file)
    const timer = setTimeout(() => finish(null), METADATA_WAIT_MS)
    function finish(seconds: number | null) {
      clearTimeout(timer)
      video.onloadedmetadata = null
      video.onerror = null
      URL.revokeObjectURL(address)
      resolve(seconds)
    }
    video.onloadedmetadata = () => finish(Number.isFinite(video.duration) ? video.duration : null)
    video.onerror = () => finish(null)
    video.preload = 'metadata'
    video.src = address
  }).catch(() => null)
}
