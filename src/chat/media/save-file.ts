import { isNativeShell } from '#core/config/platform.ts'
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

export interface KeptFile {
  attachmentId: string | null
  /** Where it is shown from, if it is. */
  shown?: string
  name?: string
}

/**
 * Saves a file, however long it takes to learn where it lies; fails when that cannot be learnt, or without a network.
 * The bytes are fetched first: a link to another host ignores the name it is given, and would lead away from the app.
 */
export async function saveFile({ attachmentId, shown, name }: KeptFile): Promise<void> {
  const known = attachmentId
    ? await getAttachmentDownloadUrl(attachmentId).catch((failure: unknown) => {
        if (!shown) throw failure
      })
    : null
  const address = known || shown
  if (!address) throw new Error('Nobody knows where the file lies')
  // A web view saves nothing by itself.
  if (isNativeShell()) return openExternal(address)
  try {
    const answer = await fetch(address)
    if (!answer.ok) throw new Error(`The file answered ${answer.status}`)
    const file = URL.createObjectURL(await answer.blob())
    saveAs(name || `media-${Date.now()}`, file)
    setTimeout(() => URL.revokeObjectURL(file), KEPT_MS)
  } catch (failure) {
    // Another window would not get it either.
    if (!navigator.onLine) throw failure
    openExternal(address)
  }
}
