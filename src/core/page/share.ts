import { isNativeShell } from '../config/platform.ts'
import { shellBridge } from '../config/shell-bridge.ts'
import { copyText } from './copy-text.ts'

export type ShareOutcome = 'shared' | 'dismissed' | 'copied' | 'failed'

interface SharedLink {
  title: string
  text: string
  url: string
  /** The heading of the Android shell's sheet. */
  dialogTitle?: string
}

function isCancellation(failure: unknown): boolean {
  const { name, message } = (failure ?? {}) as Partial<Error>
  return name === 'AbortError' || /cancel/i.test(message ?? '')
}

/** Offers a link in the system's share sheet, and copies it where there is none. Never fails. */
export async function shareOrCopy({ dialogTitle, ...content }: SharedLink): Promise<ShareOutcome> {
  try {
    const sheet = isNativeShell()
      ? shellBridge()?.share({ ...content, dialogTitle: dialogTitle ?? content.title })
      : navigator.share?.(content)
    if (sheet) {
      await sheet
      return 'shared'
    }
  } catch (failure) {
    if (isCancellation(failure)) return 'dismissed'
  }
  return (await copyText(`${content.text}\n${content.url}`)) ? 'copied' : 'failed'
}
