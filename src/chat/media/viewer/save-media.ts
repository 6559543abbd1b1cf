import { openExternal } from '#core/navigation/external-links.ts'
import { getAttachmentDownloadUrl } from '#uploads/page-uploads.ts'

/** Slow devices read the file a while after the press. */
const KEPT_MS = 60_000

function saveAs(name: string, address: string): void {
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
}

/**
 * Saves a picture or a video. The bytes are fetched first: a link to another host ignores the name it
 * is given, and would lead away from the app.
 */
export async function saveMedia(shown: string, attachmentId: string | null): Promise<void> {
  const address = attachmentId
    ? await getAttachmentDownloadUrl(attachmentId).catch(() => shown)
    : shown
  try {
    const answer = await fetch(address)
    if (!answer.ok) throw new Error(`The file answered ${answer.status}`)
    const file = URL.createObjectURL(await answer.blob())
    saveAs(`media-${Date.now()}`, file)
    setTimeout(() => URL.revokeObjectURL(file), KEPT_MS)
  } catch {
    openExternal(address)
  }
}
