/*
 * Builds the upload and download objects that all importers of this module share. One client
 * serves both sides: `downloadUrls` asks it for addresses, and `uploads` sends through it. The
 * callback given to `createUploads` links the two, and signing out empties both.
 */
import { apiBaseUrl, uploaderBaseUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { systemClock } from '#core/page/clock.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { prepareImageForUpload } from './pictures/prepare-image.ts'
import { createAttachmentsClient } from './sending/attachments-client.ts'
import { createUploads } from './sending/create-uploads.ts'
import { createDownloadUrls } from './stored/download-urls.ts'

export const attachmentsBase = `${uploaderBaseUrl || apiBaseUrl}/attachments`

/** Group pictures may be this large. */
export const conversationAssetMaxBytes = 5 * 1024 * 1024

/**
 * Wrapped so that `fetch` is looked up at each request and called on `globalThis`, not bound when
 * the module loads.
 */
const client = createAttachmentsClient(attachmentsBase, apiClient, (...request) =>
  globalThis.fetch(...request),
)
export const { attachUploadToMessage } = client

function visible(): Promise<void> {
  if (document.visibilityState === 'visible') return Promise.resolve()
  return new Promise((resolve) => {
    document.addEventListener('visibilitychange', () => resolve(), { once: true })
  })
}

export const downloadUrls = createDownloadUrls(client.requestDownloadUrl, {
  clock: systemClock,
  visible,
})
/**
 * Taken off their object, these run without a `this`, so they must not rely on one.
 */
export const { getAttachmentDownloadUrl, refreshAttachmentDownloadUrl } = downloadUrls

const uploads = createUploads(
  attachmentsBase,
  client,
  prepareImageForUpload,
  // The picture's message comes back in a moment: the picture must not vanish until it has been fetched.
  ({ attachmentId, thumbnailId }, thumbnail) => {
    if (thumbnailId && thumbnail) downloadUrls.showFromHere(thumbnailId, thumbnail)
    // Asked for ahead of need; a failure here is dropped, so it cannot become an unhandled
    // rejection.
    getAttachmentDownloadUrl(attachmentId).catch(() => undefined)
  },
)
export const { uploadAttachment, uploadUnchanged, uploadConversationAsset } = uploads

// Uploads stop first, because their callback writes into `downloadUrls`.
onSignOut('stores', () => {
  uploads.stopUploads()
  downloadUrls.forget()
})
